// Skeleton files as version 3.8 of the editor writes them, as far as the game's art uses them.

/** A key's way to the next one: at once, or along a curve whose first number stands in `curve` itself. */
export interface JsonCurve {
  curve?: 'stepped' | number;
  c2?: number;
  c3?: number;
  c4?: number;
}

export interface JsonKey extends JsonCurve {
  /** 0 when absent, as all numbers of the format. */
  time?: number;
}

export interface JsonBone {
  name: string;
  parent?: string;
  length?: number;
  x?: number;
  y?: number;
  rotation?: number;
  scaleX?: number;
  scaleY?: number;
  shearX?: number;
  shearY?: number;
  transform?: string;
}

export interface JsonSlot {
  name: string;
  bone: string;
  attachment?: string;
  color?: string;
  blend?: string;
}

export interface JsonAttachment {
  /** A region when absent. */
  type?: string;
  name?: string;
  path?: string;
  x?: number;
  y?: number;
  rotation?: number;
  scaleX?: number;
  scaleY?: number;
  width?: number;
  height?: number;
  color?: string;
  uvs?: number[];
  vertices?: number[];
  triangles?: number[];
  hull?: number;
  edges?: number[];
}

export interface JsonSkin {
  name: string;
  /** By slot, then by name. */
  attachments?: Record<string, Record<string, JsonAttachment>>;
}

export interface JsonEventKey {
  name: string;
  time?: number;
  int?: number;
  float?: number;
  string?: string;
}

export interface JsonDeformKey extends JsonKey {
  offset?: number;
  vertices?: number[];
}

export interface JsonAnimation {
  bones?: Record<
    string,
    {
      rotate?: (JsonKey & { angle?: number })[];
      translate?: (JsonKey & { x?: number; y?: number })[];
      scale?: (JsonKey & { x?: number; y?: number })[];
      shear?: (JsonKey & { x?: number; y?: number })[];
    }
  >;
  slots?: Record<
    string,
    {
      attachment?: { time?: number; name: string | null }[];
      color?: (JsonKey & { color: string })[];
    }
  >;
  /** By skin, slot and attachment. */
  deform?: Record<string, Record<string, Record<string, JsonDeformKey[]>>>;
  drawOrder?: { time?: number; offsets?: { slot: string; offset: number }[] }[];
  events?: JsonEventKey[];
}

export interface SpineJson {
  skeleton: { hash?: string; spine?: string; x?: number; y?: number; width?: number; height?: number };
  bones?: JsonBone[];
  slots?: JsonSlot[];
  skins?: JsonSkin[];
  events?: Record<string, { int?: number; float?: number; string?: string }>;
  animations?: Record<string, JsonAnimation>;
}
