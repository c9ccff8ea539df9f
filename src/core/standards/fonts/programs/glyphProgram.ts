/** What an embedded font program says of its glyphs. */
export interface GlyphProgram {
  readonly glyphCount: number;
  /** In thousandths of the font size; undefined when it can't be told. */
  widthOf(glyph: number): number | undefined;
  isBlank(glyph: number): boolean;
  /** The program with other widths for some glyphs. Undefined when it is written in a way that few are. */
  withWidths?(widths: ReadonlyMap<number, number>): Uint8Array | undefined;
  /** Undefined when there is none. */
  glyphNamed(name: string): number | undefined;
  /** Of a composite font. */
  glyphOfCid(cid: number): number | undefined;
  /** Without `.notdef`; of a program whose glyphs have names. */
  readonly names: readonly string[];
  /** The numbers by which a composite font knows its glyphs, without 0. */
  readonly cids: readonly number[];
  /** The same with the places of glyphs that a subset has left empty, where a program keeps them. */
  readonly places?: readonly number[];
}
