/*
 * Looks up a key with its parameters and writes the result into the label and rich text of the
 * same node, or into an edit box's hint. It listens for language changes only while enabled, and
 * refreshes on enabling to make up for what it missed. The fields are plain, so whoever changes
 * one later must call `refresh`.
 */
import { isRecord } from '../../base/checks';
import { EventTrigger, GameEvent } from '../../core/events';
import type { TextKey } from '../../core/text/builtInTexts';
import { LocalizationService } from '../../core/text/localization';
import type { TextParams } from '../../core/text/text';
import { Component, isValid } from '../../engine';
import { EditBox, Label, RichText } from '../../engine/ui';

/** Writes the text of a key into the texts of its node, again whenever the language changes. */
export class LocalizedLabel extends Component {
  key: TextKey | '' = '';
  /** A JSON object, or "name=value,other=value". */
  params = '';
  /** Writes the hint of the node's edit box instead; what the player typed stays. */
  placeholder = false;

  override onEnable(): void {
    this.refresh();
    EventTrigger.on(GameEvent.LanguageChanged, this.refresh, this);
  }

  override onDisable(): void {
    EventTrigger.off(GameEvent.LanguageChanged, this.refresh, this);
  }

  refresh(): void {
    // Without a key the text already there stays untouched.
    if (!this.key || !isValid(this.node)) return;
    const value = LocalizationService.t(this.key, readParams(this.params));
    if (this.placeholder) {
      const box = this.node.getComponent(EditBox);
      if (box) box.placeholder = value;
      return;
    }
    for (const type of [Label, RichText]) {
      const target = this.node.getComponent<Label | RichText>(type);
      if (target) target.text = value;
    }
  }
}

/**
 * "hp=5, max = a=b" gives `hp` "5" and `max` "a=b". A comma ends a pair here, so a value that
 * contains one needs the JSON form.
 */
function readParams(written: string): TextParams | undefined {
  const params = written.trim();
  if (!params) return undefined;
  if (params.startsWith('{')) return readJson(params);
  const pairs = params.split(',').map((piece) => [piece, piece.indexOf('=')] as const);
  return Object.fromEntries(
    pairs
      .filter(([, at]) => at > 0)
      .map(([piece, at]) => [piece.slice(0, at).trim(), piece.slice(at + 1).trim()]),
  );
}

function readJson(params: string): TextParams | undefined {
  try {
    const parsed: unknown = JSON.parse(params);
    if (!isRecord(parsed)) return undefined;
    // A single value of another type rejects the whole object, not just its own entry.
    const plain = Object.values(parsed).every((value) => ['string', 'number'].includes(typeof value));
    return plain ? (parsed as TextParams) : undefined;
  } catch {
    return undefined;
  }
}
