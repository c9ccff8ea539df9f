import type { Rgb } from '../../geometry/color';
import type { Point } from '../../geometry/geometry';
import type { StyleRange } from '../../textStyle/textSpans';
import type { TextStyle } from '../../textStyle/textStyle';
import type { ScanInfo } from '../scans/scanInfo';

/** A paragraph of the page's own text with another text, look or place. */
export interface TextEdit {
  /** The key of its block. */
  id: string;
  /** The keys of the block's fragments. */
  runs: readonly string[];
  /** The block's lines as they were read: the edit applies only where it finds them again. */
  original: string;
  /** "\n" ends a line, U+000E a column. Empty: the block goes. */
  text: string;
  /** How far the block moves, in page space. */
  offset: Point;
  style?: EditStyle;
  /** Over `text`. Where ranges overlap, the first one counts. */
  charStyles?: readonly StyleRange<EditStyle>[];
  /** The text is wrapped to it, in points. */
  width?: number;
  /** What stands below makes room for it: it grows downwards, and keeps its margins. */
  pushes?: boolean;
  /** Its text goes on on the next page. */
  goesOn?: boolean;
  /** For a paragraph that was read from a picture: the page has no such text. */
  scan?: ScanInfo;
}

type Paragraph = 'align' | 'lineHeight';

/** What an edit changes of the look. What it doesn't name stays as it is in the page. */
export interface EditStyle extends Partial<Omit<TextStyle, Paragraph>> {
  /** A font of the document, by its family name. */
  fontName?: string;
  highlight?: Rgb;
  /** Like a text on the line, where what stood in its place was raised, as the number of a note. */
  isLevel?: true;

  // Only for the whole block.
  align?: TextStyle['align'] | 'distribute' | 'distributeChars';
  /** A multiple of the block's font size. */
  lineHeight?: number;
  /** Points, as all lengths here. */
  indent?: number;
  rightIndent?: number;
  firstIndent?: number;
  tabInterval?: number;
  columns?: number;
  columnGap?: number;
  spaceBefore?: number;
  spaceAfter?: number;
  /** How far the blocks above push it down; negative where it comes up for what has gone. */
  pushed?: number;
  border?: { width: number; color: Rgb };
  shading?: Rgb;
}
