import { messageOf } from '../../base/messageOf';
import type { Attachment } from './attachment';
import type { Slot } from './rig';

// What the readers of skeleton files have in common.

/**
 * What may stand in a file, by the kind of its parts. Some of it only editors and tools read; of the rest, whatever
 * is not listed would change how a figure looks.
 */
const FIELDS = {
  file: 'skeleton bones slots skins events animations',
  bone: 'name parent length color x y rotation scaleX scaleY shearX shearY transform',
  slot: 'name bone color attachment blend',
  skin: 'name attachments',
  region: 'type name path color x y rotation scaleX scaleY width height',
  mesh: 'type name path color uvs vertices triangles hull edges width height',
  clip: 'bones slots deform drawOrder events',
  'timelines of a bone': 'rotate translate scale shear',
  'timelines of a slot': 'attachment color',
} as const;

/** Errors of a part say whose it is. */
export function readPartOf<T>(skeleton: string, read: () => T): T {
  try {
    return read();
  } catch (error) {
    throw new Error(`Skeleton "${skeleton}" cannot be read: ${messageOf(error)}`);
  }
}

const isEmpty = (value: unknown) => value === false || (Array.isArray(value) && value.length === 0);

export function refuseUnknown(kind: keyof typeof FIELDS, part: object, name = ''): void {
  const known: readonly string[] = FIELDS[kind].split(' ');
  for (const [field, value] of Object.entries(part)) {
    if (known.includes(field) || isEmpty(value)) continue;
    throw new Error(`"${field}" is not supported (${kind}${name && ` "${name}"`})`);
  }
}

/** The place of a name in a list; one that is missing is an error of the file. */
export function placeOf(name: string, list: readonly string[], kind: string): number {
  const place = list.indexOf(name);
  if (place < 0) throw new Error(`there is no ${kind} "${name}"`);
  return place;
}

/** `null` leaves a slot empty. */
export function attachmentNamed(
  name: string | null,
  { attachments, name: slot }: Pick<Slot, 'name' | 'attachments'>,
): Attachment | null {
  const found = name === null ? null : attachments.get(name);
  if (found === undefined) throw new Error(`there is no attachment "${name}" (slot "${slot}")`);
  return found;
}
