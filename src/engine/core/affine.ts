/** x' = a·x + c·y + tx, y' = b·x + d·y + ty, with y upwards. */
export interface Affine {
  a: number;
  b: number;
  c: number;
  d: number;
  tx: number;
  ty: number;
}

export interface Point {
  x: number;
  y: number;
}

/** An upright rectangle; x and y are its lower left corner. */
export interface Rect extends Point {
  width: number;
  height: number;
}

export const IDENTITY: Readonly<Affine> = { a: 1, b: 0, c: 0, d: 1, tx: 0, ty: 0 };

/** Translate, then rotate, then scale. */
export function compose(x: number, y: number, degrees: number, scaleX: number, scaleY: number): Affine {
  if (degrees === 0) return { a: scaleX, b: 0, c: 0, d: scaleY, tx: x, ty: y };
  const angle = (degrees * Math.PI) / 180;
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  return { a: cos * scaleX, b: sin * scaleX, c: -sin * scaleY, d: cos * scaleY, tx: x, ty: y };
}

/** `inner` applied first, `outer` after it. */
export function multiply(outer: Affine, inner: Affine): Affine {
  return {
    a: outer.a * inner.a + outer.c * inner.b,
    b: outer.b * inner.a + outer.d * inner.b,
    c: outer.a * inner.c + outer.c * inner.d,
    d: outer.b * inner.c + outer.d * inner.d,
    tx: outer.a * inner.tx + outer.c * inner.ty + outer.tx,
    ty: outer.b * inner.tx + outer.d * inner.ty + outer.ty,
  };
}

export function apply(m: Affine, x: number, y: number): Point {
  return { x: m.a * x + m.c * y + m.tx, y: m.b * x + m.d * y + m.ty };
}

/** Something squeezed to nothing holds no point: it answers far outside instead of dividing by zero. */
export function applyInverse(m: Affine, x: number, y: number): Point {
  const det = m.a * m.d - m.b * m.c;
  if (det === 0) return { x: Number.POSITIVE_INFINITY, y: Number.POSITIVE_INFINITY };
  const dx = x - m.tx;
  const dy = y - m.ty;
  return { x: (m.d * dx - m.c * dy) / det, y: (m.a * dy - m.b * dx) / det };
}
