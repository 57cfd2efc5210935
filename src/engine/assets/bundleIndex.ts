/** A picture file. Its pixels stand closer than design units by `scale`. */
export interface PageEntry {
  readonly width: number;
  readonly height: number;
  readonly scale: number;
  /** The same picture with one pixel for a design unit, where the file has more. */
  readonly small?: string;
  /** Drawn much smaller than stored, so it keeps smaller copies of itself. */
  readonly mipmaps?: boolean;
}

/** Where a picture lies on its page, in pixels; `border` is top, right, bottom, left in design units. */
export interface PictureEntry {
  readonly page: string;
  readonly frame: readonly [x: number, y: number, width: number, height: number];
  readonly border?: readonly [top: number, right: number, bottom: number, left: number];
}

export interface IndexEntries {
  picture: PictureEntry;
  /** Paths of the pictures that belong together, in their order. */
  atlas: { readonly pictures: readonly string[] };
  /** `pages` leads from the names in the atlas text to the paths of the pictures. */
  skeleton: {
    readonly file: string;
    readonly atlas: string;
    readonly pages: Readonly<Record<string, string>>;
  };
  json: { readonly file: string };
  /** The same sound in several formats, the preferred one first. */
  sound: { readonly files: readonly string[] };
  /** One weight of a family, perhaps in several files for different ranges of characters. */
  font: {
    readonly family: string;
    readonly weight: number;
    readonly faces: readonly { readonly file: string; readonly range?: string }[];
    /** The page fetches it by itself with the first character that no other font has. */
    readonly onDemand?: boolean;
  };
}

/** What the asset builder writes beside the files of each bundle. */
export interface BundleIndex {
  readonly pages: Readonly<Record<string, PageEntry>>;
  readonly entries: Readonly<Record<string, Partial<IndexEntries>>>;
}
