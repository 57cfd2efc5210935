/*
 * Extends a Spine mesh attachment in place so that its triangles cover the whole picture.
 * `uncoveredQuads` gives the bare regions; `GrowingMesh` turns their corners into vertices and
 * appends two triangles for each quad. A new vertex takes its bones and weights from the nearest
 * authored edge and is moved outward by the mesh's own scale of picture to position. Deform keys
 * are lengthened last, because they need the sources recorded for every added vertex. Existing
 * vertices and triangles keep their indices throughout.
 */
import { append } from '../../base/append';
import { clamp } from '../../base/clamp';
import type { JsonAttachment, JsonBone, JsonDeformKey } from '../../engine/spine/spineJson';
import { TINY, type Uv, uncoveredQuads } from './meshCover';

/** Of a bone in the setup pose: a, b, c, d, x, y. */
type Matrix = readonly [a: number, b: number, c: number, d: number, x: number, y: number];

/** How a bone moves a vertex. An unweighted vertex has one influence without a bone, -1. */
interface Influence {
  readonly bone: number;
  readonly x: number;
  readonly y: number;
  readonly weight: number;
  /** Where its offsets stand in a deform key. */
  readonly deformIndex: number;
}

/**
 * An influence of one end of an edge, with the share of its weight that a new vertex on that edge
 * receives.
 */
interface Contribution {
  readonly influence: Influence;
  readonly part: number;
}

type Triangle = readonly [number, number, number];

const FREE = -1;

/**
 * Lets a mesh cover its whole picture: an equipment's picture may reach beyond the outline of the drawing
 * that it replaces. What the artist made stays as it is; the new rim moves with the nearest old edge.
 */
export function extendAppearanceMesh(
  attachment: JsonAttachment,
  bones: readonly JsonBone[],
  deforms: readonly JsonDeformKey[],
): void {
  if (attachment.type !== 'mesh') return;
  const { uvs, vertices, triangles } = attachment;
  if (!uvs?.length || !vertices?.length || !triangles?.length) throw new Error('Incomplete appearance mesh');
  const points = pairs(uvs);
  // A missing hull becomes 0 and makes `uncoveredQuads` throw. The same happens if a mesh already
  // extended here is passed again, since its hull is set to 0 below.
  const quads = uncoveredQuads(points, attachment.hull ?? 0);
  if (quads.length === 0) return;

  // The mesh gets the attachment's own `vertices` and `triangles` arrays and pushes into them. Its
  // points are a copy, which is why `uvs` has to be written back afterwards.
  const mesh = new GrowingMesh(points, vertices, triangles, setupMatrices(bones));
  for (const quad of quads) {
    const corners = quad.map((corner) => mesh.vertexAt(corner));
    mesh.addTriangle(corners[0]!, corners[1]!, corners[2]!);
    mesh.addTriangle(corners[0]!, corners[2]!, corners[3]!);
  }
  attachment.uvs = mesh.points.flatMap(({ u, v }) => [u, v]);
  for (const key of deforms) mesh.extendDeform(key);
  // The old outline and edge list no longer describe the mesh once a rim lies around it.
  attachment.hull = 0;
  delete attachment.edges;
}

const pairs = (uvs: readonly number[]): Uv[] =>
  Array.from({ length: uvs.length / 2 }, (_, i) => ({ u: uvs[2 * i]!, v: uvs[2 * i + 1]! }));

/**
 * Twice the signed area of the triangle; the sign tells its winding.
 */
const cross = (a: Uv, b: Uv, c: Uv) => (b.u - a.u) * (c.v - a.v) - (b.v - a.v) * (c.u - a.u);
/**
 * Rounded to eight decimals, so that corners computed separately for neighbouring quads meet in
 * one vertex.
 */
const keyOf = ({ u, v }: Uv) => `${u.toFixed(8)},${v.toFixed(8)}`;

/** Writes new vertices and triangles behind those of the artist. */
class GrowingMesh {
  readonly points: Uv[];
  private readonly weighted: boolean;
  private readonly influences: readonly (readonly Influence[])[];
  private readonly authored: readonly Triangle[];
  private readonly deformLength: number;
  private readonly slope: { readonly u: Position; readonly v: Position };
  private readonly known: Map<string, number>;
  /** For each new influence, whose offsets it takes over and how much of them. */
  private readonly deformSources: (readonly { readonly index: number; readonly ratio: number }[])[] = [];

  constructor(
    points: readonly Uv[],
    private readonly vertices: number[],
    private readonly triangles: number[],
    private readonly matrices: readonly Matrix[],
  ) {
    this.points = [...points];
    // Unweighted vertices are exactly two numbers for each point, so 4 points have 8. Weighted
    // ones carry a bone count and four numbers per influence: 20 for 4 points with one bone each.
    this.weighted = vertices.length !== points.length * 2;
    this.influences = readInfluences(vertices, points.length, this.weighted);
    // Two offsets for each authored influence, counted before anything is added.
    this.deformLength = 2 * this.influences.reduce((count, list) => count + list.length, 0);
    this.authored = Array.from({ length: triangles.length / 3 }, (_, i) => [
      triangles[3 * i]!,
      triangles[3 * i + 1]!,
      triangles[3 * i + 2]!,
    ]);
    this.known = new Map(points.map((point, i) => [keyOf(point), i]));
    // Comes last, because it reads the influences and authored triangles set above.
    this.slope = this.measureSlope();
  }

  vertexAt(point: Uv): number {
    const key = keyOf(point);
    const index = this.known.get(key) ?? this.addVertex(point);
    this.known.set(key, index);
    return index;
  }

  addTriangle(a: number, b: number, c: number): void {
    const [first, second, third] = [this.points[a]!, this.points[b]!, this.points[c]!];
    // A quad may have two corners in one place; the triangle that collapses there is left out.
    if (Math.abs(cross(first, second, third)) > TINY) this.triangles.push(a, b, c);
  }

  extendDeform(key: JsonDeformKey): void {
    if (!key.vertices?.length) return;
    // A key stores just a stretch of offsets, beginning at `offset`. With length 8, offset 2 and
    // values 5, 6 it becomes 0, 0, 5, 6, 0, 0, 0, 0. A new influence taking 0.75 from index 2 and
    // 0.25 from index 0 then gets 3.75 and 4.5.
    const full = new Array<number>(this.deformLength).fill(0);
    full.splice(key.offset ?? 0, key.vertices.length, ...key.vertices);
    key.offset = 0;
    key.vertices = [
      ...full,
      ...this.deformSources.flatMap((sources) =>
        [0, 1].map((axis) => sources.reduce((sum, { index, ratio }) => sum + full[index + axis]! * ratio, 0)),
      ),
    ];
  }

  /** How the position changes along the picture, taken from the largest triangle. */
  private measureSlope() {
    const { points } = this;
    const area = (triangle: Triangle) => {
      const [a, b, c] = triangle;
      return cross(points[a]!, points[b]!, points[c]!);
    };
    // The largest triangle makes the divisor below as big as possible, so rounding errors weigh
    // least.
    const largest = this.authored.reduce((best, triangle) =>
      Math.abs(area(triangle)) > Math.abs(area(best)) ? triangle : best,
    );
    const size = area(largest);
    if (Math.abs(size) < TINY) throw new Error('Degenerate appearance mesh');
    const [p0, p1, p2] = largest.map((index) => points[index]!) as [Uv, Uv, Uv];
    const [at0, at1, at2] = largest.map((index) => this.setupPosition(index)) as [
      Position,
      Position,
      Position,
    ];
    // Solves for the change of one coordinate per unit of u and of v. For picture corners (0,0),
    // (1,0), (0,1) with x at 0, 100, 0 it gives 100 along u and 0 along v. The signed `size` keeps
    // this right for either winding.
    const along = (axis: 'x' | 'y') => {
      const to1 = at1[axis] - at0[axis];
      const to2 = at2[axis] - at0[axis];
      return {
        u: (to1 * (p2.v - p0.v) - to2 * (p1.v - p0.v)) / size,
        v: ((p1.u - p0.u) * to2 - (p2.u - p0.u) * to1) / size,
      };
    };
    const x = along('x');
    const y = along('y');
    return { u: { x: x.u, y: y.u }, v: { x: x.v, y: y.v } };
  }

  private setupPosition(vertex: number): Position {
    const sum = { x: 0, y: 0 };
    for (const { bone, x, y, weight } of this.influences[vertex]!) {
      // An unweighted vertex has this single influence, and its coordinates are the position
      // already.
      if (bone === FREE) return { x, y };
      const [a, b, c, d, tx, ty] = this.matrixOf(bone);
      sum.x += weight * (a * x + b * y + tx);
      sum.y += weight * (c * x + d * y + ty);
    }
    return sum;
  }

  private matrixOf(bone: number): Matrix {
    const matrix = this.matrices[bone];
    if (!matrix) throw new Error('Invalid appearance bone parent');
    return matrix;
  }

  private addVertex(point: Uv): number {
    const edge = this.nearestEdge(point);
    // Both ends of the edge often hang on the same bone; their shares are gathered into one
    // influence. At part 0.25, full weights on bone 2 give 0.75 and 0.25, together 1.
    const byBone = new Map<number, Contribution[]>();
    for (const [vertex, factor] of [
      [edge.start, 1 - edge.part],
      [edge.end, edge.part],
    ] as const) {
      for (const influence of this.influences[vertex]!) {
        const part = influence.weight * factor;
        // At an end of the edge the other end's factor is 0, so its bones are not taken over.
        if (part <= TINY) continue;
        append(byBone, influence.bone, { influence, part });
      }
    }
    const { u, v } = this.slope;
    const du = point.u - edge.at.u;
    const dv = point.v - edge.at.v;
    const offset = { x: u.x * du + v.x * dv, y: u.y * du + v.y * dv };
    // The weighted format wants the number of influences ahead of them, and it must equal the
    // groups written next.
    if (this.weighted) this.vertices.push(byBone.size);
    for (const [bone, group] of byBone) this.addInfluence(bone, group, offset);
    return this.points.push(point) - 1;
  }

  /**
   * Averages the old bone-local coordinates by share, then adds the outward offset turned into
   * that bone's space. Each bone thus carries the same offset, and the weighted sum moves by it
   * when the weights add up to 1.
   */
  private addInfluence(bone: number, group: readonly Contribution[], offset: Position): void {
    const total = group.reduce((sum, { part }) => sum + part, 0);
    const local = bone === FREE ? offset : intoBone(this.matrixOf(bone), offset);
    const x = group.reduce((sum, { influence, part }) => sum + influence.x * part, 0) / total + local.x;
    const y = group.reduce((sum, { influence, part }) => sum + influence.y * part, 0) / total + local.y;
    if (this.weighted) this.vertices.push(bone, x, y, total);
    else this.vertices.push(x, y);
    // Pushed in the same order as the vertex data, since `extendDeform` relies on that order for
    // the appended offsets.
    this.deformSources.push(
      group.map(({ influence, part }) => ({ index: influence.deformIndex, ratio: part / total })),
    );
  }

  private nearestEdge(point: Uv) {
    let best = { start: 0, end: 0, part: 0, at: point };
    let bestDistance = Number.POSITIVE_INFINITY;
    // Searches authored triangles only, inner edges included, so a new vertex never hangs on
    // another new one.
    for (const [a, b, c] of this.authored) {
      for (const [start, end] of [
        [a, b],
        [b, c],
        [c, a],
      ] as const) {
        const from = this.points[start]!;
        const du = this.points[end]!.u - from.u;
        const dv = this.points[end]!.v - from.v;
        const square = du * du + dv * dv;
        // An edge without length counts as its start point, which avoids dividing by zero.
        const along = square > 0 ? ((point.u - from.u) * du + (point.v - from.v) * dv) / square : 0;
        const part = clamp(along, 0, 1);
        const at = { u: from.u + du * part, v: from.v + dv * part };
        const distance = (point.u - at.u) ** 2 + (point.v - at.v) ** 2;
        if (distance >= bestDistance) continue;
        bestDistance = distance;
        best = { start, end, part, at };
      }
    }
    return best;
  }
}

interface Position {
  readonly x: number;
  readonly y: number;
}

/**
 * Inverts the bone's rotation, scale and shear. Its translation is left out because the input is a
 * direction, not a place.
 */
function intoBone([a, b, c, d]: Matrix, { x, y }: Position): Position {
  const determinant = a * d - b * c;
  if (Math.abs(determinant) < TINY) throw new Error('Singular appearance bone');
  return { x: (d * x - b * y) / determinant, y: (a * y - c * x) / determinant };
}

function readInfluences(vertices: readonly number[], count: number, weighted: boolean): Influence[][] {
  let at = 0;
  let deformIndex = 0;
  const next = () => vertices[at++]!;
  // The order of reads is the format: bone, x, y, weight. `deformIndex` grows by 2 for each
  // influence, as a deform key holds an x and a y for it.
  const readOne = (): Influence => {
    const bone = weighted ? next() : FREE;
    const influence = { bone, x: next(), y: next(), weight: weighted ? next() : 1, deformIndex };
    deformIndex += 2;
    return influence;
  };
  return Array.from({ length: count }, () => Array.from({ length: weighted ? next() : 1 }, readOne));
}

/**
 * Composes each bone's setup matrix with its parent's, so parents must stand before their children
 * in the list; otherwise the lookup throws.
 */
function setupMatrices(bones: readonly JsonBone[]): Matrix[] {
  const byName = new Map<string, Matrix>();
  return bones.map((bone) => {
    const { name, parent, transform, x = 0, y = 0, rotation = 0, shearX = 0, shearY = 0 } = bone;
    const { scaleX = 1, scaleY = 1 } = bone;
    if (transform !== undefined && transform !== 'normal')
      throw new Error('Appearance mesh requires normal bone inheritance');
    const along = ((rotation + shearX) * Math.PI) / 180;
    const across = ((rotation + 90 + shearY) * Math.PI) / 180;
    const a = Math.cos(along) * scaleX;
    const b = Math.cos(across) * scaleY;
    const c = Math.sin(along) * scaleX;
    const d = Math.sin(across) * scaleY;
    const matrix = parent === undefined ? ([a, b, c, d, x, y] as const) : under(parent);
    byName.set(name, matrix);
    return matrix;

    // The parent's matrix times the child's. A child at x = 5 under a parent at (10, 0) turned by
    // 90 degrees lands at (10, 5).
    function under(parentName: string): Matrix {
      const base = byName.get(parentName);
      if (!base) throw new Error('Invalid appearance bone parent');
      const [pa, pb, pc, pd, px, py] = base;
      return [
        pa * a + pb * c,
        pa * b + pb * d,
        pc * a + pd * c,
        pc * b + pd * d,
        pa * x + pb * y + px,
        pc * x + pd * y + py,
      ];
    }
  });
}
