import type { Node } from '../../engine';

/** Where the guide points on a screen, and what completes the step. */
export interface GuideTarget {
  node: Node;
  /** The action that the screen announces with `guideAction`. */
  action?: string;
  /** The account request whose successful reply completes the step. */
  request?: string;
  /** The target id that this reply must carry. */
  requestId?: string;
  /** The step is given up once this answers false. */
  isCurrent?: () => boolean;
}
