import type { Texture } from 'pixi.js';
import type { Patch } from '../draw/patch';
import type { Color } from './color';
import { MATRIX, type Pose } from './pose';
import type { JsonAttachment } from './spineJson';

/** A picture on its texture, as shares from the upper left corner. */
export interface PicturePlace {
  readonly texture: Texture;
  readonly u: number;
  readonly v: number;
  readonly u2: number;
  readonly v2: number;
}

/** Where quads are written. */
export type Quads = Pick<Patch, 'add' | 'corners'>;

/** Something that a slot can show. */
export interface Attachment {
  readonly name: string;
  readonly texture: Texture;
  readonly color: Color;
  draw(quads: Quads, pose: Pose, color: number): void;
}

/** What a file says of an attachment, and where it hangs. */
export interface AttachmentSource {
  readonly name: string;
  readonly json: JsonAttachment;
  readonly place: PicturePlace;
  readonly color: Color;
  readonly bone: number;
}

/** A rectangle on a bone. */
export class RegionAttachment implements Attachment {
  readonly name: string;
  readonly texture: Texture;
  readonly color: Color;
  readonly #place: PicturePlace;
  readonly #matrix: number;
  /** The middle, from there to the right edge, and from there to the upper one: x and y of each. */
  readonly #shape: Float64Array;

  constructor({ name, json, place, color, bone }: AttachmentSource) {
    this.name = name;
    this.texture = place.texture;
    this.color = color;
    this.#place = place;
    this.#matrix = bone * MATRIX;
    const { x = 0, y = 0, rotation = 0, scaleX = 1, scaleY = 1, width = 0, height = 0 } = json;
    const cos = Math.cos((rotation * Math.PI) / 180);
    const sin = Math.sin((rotation * Math.PI) / 180);
    const right = (width / 2) * scaleX;
    const up = (height / 2) * scaleY;
    this.#shape = Float64Array.of(x, y, cos * right, sin * right, -sin * up, cos * up);
  }

  draw(quads: Quads, { matrices }: Pose, color: number): void {
    const at = quads.add(color);
    const { corners } = quads;
    const { u, v, u2, v2 } = this.#place;
    const shape = this.#shape;
    const matrix = this.#matrix;
    const a = matrices[matrix]!;
    const b = matrices[matrix + 1]!;
    const c = matrices[matrix + 2]!;
    const d = matrices[matrix + 3]!;
    const x = a * shape[0]! + c * shape[1]! + matrices[matrix + 4]!;
    const y = b * shape[0]! + d * shape[1]! + matrices[matrix + 5]!;
    const rightX = a * shape[2]! + c * shape[3]!;
    const rightY = b * shape[2]! + d * shape[3]!;
    const upX = a * shape[4]! + c * shape[5]!;
    const upY = b * shape[4]! + d * shape[5]!;
    // Drawing counts y downwards.
    corners[at] = x - rightX + upX;
    corners[at + 1] = rightY - upY - y;
    corners[at + 2] = u;
    corners[at + 3] = v;
    corners[at + 4] = x + rightX + upX;
    corners[at + 5] = -y - rightY - upY;
    corners[at + 6] = u2;
    corners[at + 7] = v;
    corners[at + 8] = x + rightX - upX;
    corners[at + 9] = upY - y - rightY;
    corners[at + 10] = u2;
    corners[at + 11] = v2;
    corners[at + 12] = x - rightX - upX;
    corners[at + 13] = rightY + upY - y;
    corners[at + 14] = u;
    corners[at + 15] = v2;
  }
}

/** Points of the mesh that is being drawn. */
let points = new Float32Array(256);

/** Triangles whose points hang on one bone or on several. */
export class MeshAttachment implements Attachment {
  readonly name: string;
  readonly texture: Texture;
  readonly color: Color;
  /** Two for each pull of a bone at a point. */
  readonly channelCount: number;
  readonly firstChannel: number;
  readonly #uvs: Float32Array;
  readonly #triangles: Uint16Array;
  /** By point: how many bones pull at it. */
  readonly #pulls: Uint16Array;
  /** By pull: where the bone's matrix begins. */
  readonly #matrices: Uint16Array;
  /** By pull: the place as that bone sees it, and its share. */
  readonly #places: Float32Array;

  constructor({ name, json, place, color, bone }: AttachmentSource, firstChannel: number) {
    this.name = name;
    this.texture = place.texture;
    this.color = color;
    this.firstChannel = firstChannel;
    const { uvs = [], vertices = [], triangles = [] } = json;
    const { u, v, u2, v2 } = place;
    this.#uvs = Float32Array.from(uvs, (at, i) => (i % 2 === 0 ? u + at * (u2 - u) : v + at * (v2 - v)));
    this.#triangles = Uint16Array.from(triangles);
    // A mesh without weights hangs on the bone of its slot.
    const weighted = vertices.length !== uvs.length;
    const pulls: number[] = [];
    const matrices: number[] = [];
    const places: number[] = [];
    for (let i = 0; i < vertices.length; ) {
      const count = weighted ? vertices[i++]! : 1;
      pulls.push(count);
      for (let pull = 0; pull < count; pull++) {
        matrices.push((weighted ? vertices[i++]! : bone) * MATRIX);
        places.push(vertices[i++]!, vertices[i++]!, weighted ? vertices[i++]! : 1);
      }
    }
    this.#pulls = Uint16Array.from(pulls);
    this.#matrices = Uint16Array.from(matrices);
    this.#places = Float32Array.from(places);
    this.channelCount = matrices.length * 2;
  }

  draw(quads: Quads, pose: Pose, color: number): void {
    this.#placePoints(pose);
    const uvs = this.#uvs;
    const triangles = this.#triangles;
    for (let i = 0; i < triangles.length; i += 3) {
      const at = quads.add(color);
      const { corners } = quads;
      // A triangle is a quad whose last two corners lie in one place.
      for (let corner = 0; corner < 4; corner++) {
        const from = triangles[i + Math.min(corner, 2)]! * 2;
        const to = at + corner * 4;
        corners[to] = points[from]!;
        corners[to + 1] = points[from + 1]!;
        corners[to + 2] = uvs[from]!;
        corners[to + 3] = uvs[from + 1]!;
      }
    }
  }

  #placePoints({ matrices, channels }: Pose): void {
    const pulls = this.#pulls;
    const places = this.#places;
    if (points.length < pulls.length * 2) points = new Float32Array(pulls.length * 2);
    let pull = 0;
    for (let point = 0; point < pulls.length; point++) {
      let x = 0;
      let y = 0;
      for (const end = pull + pulls[point]!; pull < end; pull++) {
        const matrix = this.#matrices[pull]!;
        const pushed = this.firstChannel + pull * 2;
        const ownX = places[pull * 3]! + channels[pushed]!;
        const ownY = places[pull * 3 + 1]! + channels[pushed + 1]!;
        const share = places[pull * 3 + 2]!;
        x += share * (matrices[matrix]! * ownX + matrices[matrix + 2]! * ownY + matrices[matrix + 4]!);
        y += share * (matrices[matrix + 1]! * ownX + matrices[matrix + 3]! * ownY + matrices[matrix + 5]!);
      }
      points[point * 2] = x;
      // Drawing counts y downwards.
      points[point * 2 + 1] = -y;
    }
  }
}
