// What `readPageText` gives. All geometry is in page space; indices into texts count UTF-16 units.
import type { BoxLabel } from '../content/boxLabels';
import type { ContentOp } from '../content/operands';
import type { Rgb } from '../geometry/color';
import type { Matrix, Point, Rect } from '../geometry/geometry';
import type { PDFDict, PDFObject, PDFStream } from '../pdf/pdflib';
import type { FontInfo } from '../pdfFonts/fontInfo';
import type { ActualText } from './glyphs/markedContent';
import type { nearZones } from './glyphs/nearZones';

/** Why a page may show text that was not read, or show it elsewhere than it was read. */
export type Doubt =
  /** Text is shown in a font that is missing or can't be read. */
  | 'font'
  /** The file doesn't settle the width or the length of a code. */
  | 'widths'
  /** A content stream or a form can't be decoded. */
  | 'stream'
  /** The content is malformed in a way that readers mend each in their own manner. */
  | 'syntax'
  /** Forms lie too deep or draw themselves. */
  | 'nesting'
  /** A pattern or a soft mask holds text. */
  | 'pattern'
  /** The page asks for more than is read of one page. */
  | 'size';

/** One reading of a page. Its keys hold for every other reading of the same content streams. */
export interface PageText extends Pick<ContentText, 'data' | 'ops' | 'opText'> {
  /** The visible fragments in the order of the content, those drawn several times to look bold once. */
  runs: TextFragment[];
  /** Invisible ones and copies too. */
  allRuns: TextFragment[];
  /** How many `q` the page's own content leaves open. */
  depth: number;
  /** The codes shown with each font. */
  used: Map<FontInfo, Set<number>>;
  /** The page's own content, whose id is empty, and each drawing of a form. */
  streams: Map<string, ContentText>;
  /** The fonts that have no name in the page's resources, by the name that a writer may give them there. */
  fontAliases: Map<string, PDFObject>;
  /** How many operations show text without a usable font. */
  unreadable: number;
  /** Only letters near some zones were to be kept. */
  near?: ReturnType<typeof nearZones> | undefined;
  /** With what the editor has added to the page: elsewhere its objects stand for that. */
  hasAdded?: boolean | undefined;
  /** Empty when every glyph of the page is here, at its place. Redaction may rely on the reading only then. */
  doubts: Set<Doubt>;
}

export interface ContentText {
  /** For a form its name and the index of the `Do` that draws it, after its caller's id: "Fm1@12/Fm2@3". */
  id: string;
  data: Uint8Array;
  ops: ContentOp[];
  /** By the index of the operation. */
  opText: Map<number, ShowRecord>;
  /** Where the pen is, in the middle of a line's height, as marked content ends that has shown no letter for its words. */
  wordless?: Map<number, Point>;
  /** The names of the forms from the page down to this one. */
  path: string[];
  /** For a form: the content that draws it, and the index of its `Do` there. */
  caller?: { id: string; op: number };
  stream?: PDFStream;
  /** The page's, a form's own, or else its caller's. */
  resources?: PDFDict;
}

/** An operation that shows text, with all that is needed to write it again without some of its glyphs. */
export interface ShowRecord {
  /** The numbers of a `TJ` as they stand, and the glyphs. */
  items: (number | ShownItem)[];
  size: number;
  /** The horizontal scale as a factor; 1 in vertical writing, whose moves are not scaled. */
  th: number;
  /** Where it begins, in the space of its content. */
  textMatrix: Matrix;
  /** The style of its fragments; absent without a usable font. */
  style?: FragmentStyle;
}

export interface ShownItem {
  /** The code as it stands in the string. */
  bytes: Uint8Array;
  /** The key of its fragment. */
  run: string;
  /** How far it moves the pen in text space, spacings included: along x, or along y in vertical writing. */
  tx: number;
  glyph: PlacedGlyph;
}

/** Glyphs of one operation that stand together. */
export interface TextFragment {
  /** The index of the operation and a count within it, "17.0"; in a form after its id, "Fm1@12#4.0". */
  key: string;
  /** The id of its `ContentText`. */
  stream: string;
  op: number;
  /** One record for all fragments of an operation; styles are compared by identity. */
  style: FragmentStyle;
  glyphs: [PlacedGlyph, ...PlacedGlyph[]];
  cells: [TextCell, ...TextCell[]];
  /** The copies of the fragment, drawn a little beside it to look bold. */
  shadows: TextFragment[];
  /** Of the innermost tagged content around it; only in the page's own content. */
  mcid?: number;
  /** Where the file has other words for its glyphs, perhaps for those of its neighbours too. */
  actual?: ActualText;
  /** It is no text, but stands for a black box in its line, which may have been drawn more than once. */
  boxes?: readonly BlackBox[];
}

/** A box that the page's own content draws. */
export interface BlackBox {
  /** The index of the operation. */
  op: number;
  rect: Rect;
  /** That of the page in which it is drawn. */
  space: Matrix;
  label?: BoxLabel;
}

/** A column of vertical writing is a line turned to the right: `u` points down, and `n` to the column before. */
export interface FragmentStyle {
  /** The font's name in the page's resources, or its alias. */
  fontKey: string;
  font: FontInfo;
  /** The operands in force of Tf, Tc, Tw, Tz, Ts and Tr. */
  size: number;
  tc: number;
  tw: number;
  tz: number;
  ts: number;
  tr: number;
  /** Along `u`: how far its letters stand apart by their places alone, as if `tc` said so. */
  apart: number;
  fill: TextFill;
  /** From text space to page space, without the translation. */
  linear: readonly [a: number, b: number, c: number, d: number];
  /** Unit vector in the direction of writing. */
  u: Point;
  /** Unit vector across it, towards the tops of the glyphs. */
  n: Point;
  /** How far along `u` a move of 1 in text space leads. Negative in vertical writing, and with a negative size. */
  sx: number;
  /** The font size as seen, in points. */
  fs: number;
  shadows?: ShadowCopy[];
}

export interface TextFill {
  /** The operations that set it again in the page's own content, such as "0 g". */
  ops: string;
  /** Only near the real colour. */
  rgb: Rgb;
}

export interface ShadowCopy {
  /** From the fragment to its copy. */
  offset: Point;
  fill: string;
  tr: number;
}

export interface PlacedGlyph {
  code: number;
  /** Empty when the font doesn't tell. */
  text: string;
  /** Where the pen stands: shown from here in its style, the glyph is where it was. */
  origin: Point;
  /** Where it is seen, which boxes are made from: the origin raised by the text rise, or set beside a column. */
  place: Point;
  /** Along `u`, with character and word spacing. */
  advance: number;
  /** Along `u`, without them: the room of the glyph itself. */
  width: number;
}

export interface TextCell {
  /** Empty when a neighbour holds this glyph's text too; U+FFFD when nothing tells what the glyph means. */
  text: string;
  /** Absent for a space that only a gap stands for. */
  glyph?: PlacedGlyph;
  run: TextFragment;
}
