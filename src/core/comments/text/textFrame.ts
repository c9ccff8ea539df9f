// How large the frame of a text box or callout is, and the one way to change a comment's text.
import { clamp } from '../../../shared/clamp';
import { applyMatrix, invertMatrix, type Rect, type Size } from '../../geometry/geometry';
import { localFrame, rectFromVisualBox } from '../../geometry/viewGeometry';
import { drawnText, fontPieces, pieceWidth } from '../../pdfFonts/fontPieces';
import { standardFont } from '../../pdfFonts/standardFonts';
import { remapWords } from '../../textStyle/remapWords';
import { textLineHeight } from '../../textStyle/textStyle';
import {
  type Annotation,
  type Callout,
  type CommentFont,
  type CommentTextStyle,
  type FreeText,
  isWritten,
  type RichTextRun,
} from '../annotation';
import { calloutInset } from '../shape/callout';
import { layoutRich, type RichLine } from './richLayout';
import { hasRichStyle, normalizeRuns, plainText, rangesOfRuns, runFont, runsOfRanges, sameRunStyle } from './richText';

type Font = CommentFont | null | undefined;
type Runs = readonly RichTextRun[] | null | undefined;

/** Between the frame of a text box and its text, in points. */
const TEXT_BOX_INSET = 3;
/** So that the frame of an empty text can still be seen and picked. */
const MIN_TEXT_WIDTH = 20;
/** Of a line that is broken at the edge of the page, as a multiple of the text size. */
const MIN_LINE_WIDTH = 8;

export const standardFontOf = (font?: Font, forceBold = false) =>
  standardFont(runFont(font, forceBold ? { bold: true } : {}));

/** The width in points of a text on one line; `font` can also say just whether Helvetica is bold. */
export function measureText(text: string, size: number, font: boolean | Font = false): number {
  const name = typeof font === 'boolean' ? standardFontOf(null, font) : standardFontOf(font);
  const pieces = fontPieces(drawnText(text).replaceAll('\n', ''));
  return pieces.reduce((sum, piece) => sum + pieceWidth(piece, name, size), 0);
}

/** The distance between lines as a multiple of the text size. */
export const commentLineHeight = (style: CommentTextStyle | null | undefined) => textLineHeight(style ?? {});

/** With a fixed width, the text is wrapped in it. */
export function freeTextSize(
  text: string,
  fontSize: number,
  font?: Font,
  fixedWidth?: number,
  runs?: Runs,
  lineHeight?: number,
): Size {
  const lines = layoutRich(runs ?? [{ text }], fontSize, font, fixedWidth && fixedWidth - 2 * TEXT_BOX_INSET);
  const { width, height } = frameAround(lines, fontSize, lineHeight, TEXT_BOX_INSET);
  return { width: fixedWidth ?? width, height };
}

/** `width` is that of its line. */
export function calloutSize(
  text: string,
  fontSize: number,
  width: number,
  font?: Font,
  runs?: Runs,
  lineHeight?: number,
): Size {
  return frameAround(layoutRich(runs ?? [{ text }], fontSize, font), fontSize, lineHeight, calloutInset(width));
}

function frameAround(
  lines: readonly RichLine[],
  fontSize: number,
  lineHeight: number | undefined,
  inset: number,
): Size {
  const widest = lines.reduce((width, line) => Math.max(width, line.width), MIN_TEXT_WIDTH);
  const height = lines.length * fontSize * commentLineHeight({ lineHeight });
  return { width: widest + 2 * inset, height: height + 2 * inset };
}

/** Between the frame and its text, in points. */
export const textInset = (comment: FreeText | Callout) =>
  comment.kind === 'callout' ? calloutInset(comment.width) : TEXT_BOX_INSET;

/**
 * The comment with another text, and the only way to give it one. Without runs, its formatting follows the words. The
 * frame of a text box or callout then holds the new text; its upper left corner, as seen, stays where it is.
 */
export function changeText<Comment extends Annotation>(comment: Comment, contents: string, runs?: Runs): Comment;
export function changeText(comment: Annotation, contents: string, runs?: Runs): Annotation {
  if (comment.kind !== 'freetext' && comment.kind !== 'callout') {
    return contents === comment.contents ? comment : { ...comment, contents };
  }
  const { runs: known, ...rest } = comment;
  const old = formattedRuns(known);
  const formatted = formattedRuns(runs ?? followingRuns(old, contents));
  if (contents === comment.contents && sameRuns(formatted, old)) return comment;
  return fitFrame({ ...rest, contents, ...(formatted.length > 0 && { runs: formatted }) });
}

const formattedRuns = (runs: Runs) => (runs && hasRichStyle(runs) ? normalizeRuns(runs) : []);

const followingRuns = (runs: readonly RichTextRun[], contents: string) =>
  runsOfRanges(contents, remapWords(plainText(runs), contents, rangesOfRuns(runs)));

const sameRuns = (a: readonly RichTextRun[], b: readonly RichTextRun[]) =>
  a.length === b.length && a.every((run, index) => run.text === b[index]?.text && sameRunStyle(run, b[index]));

/** A frame that the user has drawn keeps its width, and grows only where the text needs it. */
export function fitFrame(comment: FreeText | Callout): FreeText | Callout {
  const { rect, rotation, contents, fontSize, font, runs, text } = comment;
  const { matrix, width, height } = localFrame(rect, rotation);
  const isDrawn = comment.kind === 'freetext' && comment.fixedWidth;
  const size =
    comment.kind === 'callout'
      ? calloutSize(contents, fontSize, comment.width, font, runs, text?.lineHeight)
      : freeTextSize(contents, fontSize, font, isDrawn ? width : undefined, runs, text?.lineHeight);
  const newHeight = isDrawn ? Math.max(size.height, height) : size.height;
  return { ...comment, rect: rectFromVisualBox(applyMatrix(matrix, [0, height]), size.width, newHeight, rotation) };
}

/** For a text that is changed as a whole, beside the page. */
export function rewrite(comment: Annotation, contents: string, view: Rect | undefined): Annotation {
  const changed = changeText(comment, contents);
  return changed === comment ? comment : keepOnPage(changed, view);
}

/**
 * Other readers and printers cut what has grown past the edge of its page. There the lines of a text box are broken from
 * then on; what is too narrow for that, and a callout, moves back instead. `view` is what is seen of the page.
 */
export function keepOnPage<Comment extends Annotation>(comment: Comment, view: Rect | undefined): Comment;
export function keepOnPage(comment: Annotation, view: Rect | undefined): Annotation {
  if (!view || !isWritten(comment) || (comment.kind === 'freetext' && comment.fixedWidth)) return comment;
  const { rect, rotation } = comment;
  const [frame, page] = [localFrame(rect, rotation), localFrame(view, rotation)];
  const [left, top] = applyMatrix(invertMatrix(page.matrix), applyMatrix(frame.matrix, [0, frame.height]));
  const room = page.width - left;
  if (frame.width <= room) return comment;
  const width = comment.kind === 'callout' ? frame.width : clamp(room, MIN_LINE_WIDTH * comment.fontSize, frame.width);
  const corner = applyMatrix(page.matrix, [Math.max(page.width - width, 0), top]);
  const moved = { ...comment, rect: rectFromVisualBox(corner, width, frame.height, rotation) };
  return width === frame.width ? moved : fitFrame({ ...moved, fixedWidth: true } as FreeText);
}
