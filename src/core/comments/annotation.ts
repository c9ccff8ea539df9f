import type { BinaryId } from '../document/binaries';
import type { Rgb } from '../geometry/color';
import type { Point, Rect } from '../geometry/geometry';
import type { TextAlign, TextStyle } from '../textStyle/textStyle';
import type { DashStyle, LineEnding, NoteIcon, TipStyle } from './commentFormat';

/** A comment. Geometry is in page space; dates are ISO texts; an option that is off is absent. */
export type Annotation =
  TextMark | Note | Caret | FreeText | BoxShape | Line | Ink | Polygon | Cloud | Polyline | Callout | Stamp;

export type AnnotationKind = Annotation['kind'];
export type CommentOf<Kind extends AnnotationKind, Comment = Annotation> = Comment extends { kind: infer Kinds }
  ? Kind extends Kinds
    ? Comment
    : never
  : never;

export interface Common {
  id: string;
  author: string;
  created: string;
  modified: string;
  /** Lines end with a line feed. */
  contents: string;
  subject?: string;
  color: Rgb;
  opacity: number;
  /** The comment can't be moved, changed or deleted. */
  locked?: true;
  /** The user's check mark. */
  marked?: true;
  /** Of one that was taken over from another version of the document. */
  migrated?: MigrationState;
  /** In the order in which they were added. */
  replies?: readonly AnnotationReply[];
  review?: AnnotationReview | null;
  /** Oldest first. */
  history?: readonly AnnotationHistoryEntry[];
  /** The rank in the source page's /Annots of the annotation that it was read from: see `TakenComment`. */
  origin?: number;
  /** Of one that came alone, without its page: comments that have the same are a single proposal. See `proposals.ts`. */
  proposal?: string;
}

export interface TextMark extends Common {
  kind: 'highlight' | 'underline' | 'strikeout';
  /** A quadrangle for each piece of a line. */
  quads: readonly Rect[];
  /**
   * The turn of the page at which the marked text reads upright; absent for 0. The line of an underline runs along the
   * text. In a PDF the order of the /QuadPoints tells it: see `quadPoints`.
   */
  rotation?: 90 | 180 | 270;
  /** Of an underline. */
  squiggly?: true;
}

export interface Note extends Common {
  kind: 'note';
  /** The upper left corner of its icon. */
  at: Point;
  icon?: NoteIcon;
  attachment?: NoteAttachment;
}

export interface Caret extends Common {
  kind: 'caret';
  at: Point;
  /** The height of its line. */
  size: number;
}

/** What text boxes and callouts have in common. */
export interface Written extends Common {
  rect: Rect;
  /** Of the page on the screen when it was made: 0, 90, 180 or 270. */
  rotation: number;
  fontSize: number;
  font?: CommentFont;
  /** Of the whole text. */
  text?: CommentTextStyle;
  /** Only where a part of the text looks different. Together they are `contents`. */
  runs?: readonly RichTextRun[];
  /** Null for none; absent for what is usual. */
  fill?: Rgb | null;
}

export interface FreeText extends Written {
  kind: 'freetext';
  /** The user has drawn its frame: the text is wrapped in it. */
  fixedWidth?: true;
  border?: TextBorder | null;
}

export interface Callout extends Written {
  kind: 'callout';
  /** What it points at; in its frame, it has no line. */
  tip: Point;
  width: number;
  dash?: DashStyle;
  tipStyle?: TipStyle;
  frameStyle?: 'cloudy' | 'none';
  /** A level stretch of its line leaves the frame. */
  knee?: true;
}

interface Stroked extends Common {
  width: number;
  dash?: DashStyle;
}

export interface BoxShape extends Stroked {
  kind: 'rectangle' | 'ellipse';
  /** The outer edge of its line. */
  rect: Rect;
  fill?: Rgb | null;
  cloudy?: 1 | 2;
}

export interface Line extends Stroked {
  kind: 'line' | 'arrow';
  from: Point;
  to: Point;
  ends?: readonly [start: LineEnding, end: LineEnding];
}

export interface Ink extends Stroked {
  kind: 'ink';
  /** A stroke of a single point is a dot. */
  strokes: readonly (readonly Point[])[];
}

interface Outline extends Stroked {
  points: readonly Point[];
}

export interface Polygon extends Outline {
  kind: 'polygon';
  fill?: Rgb | null;
}

export interface Cloud extends Outline {
  kind: 'cloud';
  fill?: Rgb | null;
  intensity?: 2;
}

export interface Polyline extends Outline {
  kind: 'polyline';
}

export interface Stamp extends Common {
  kind: 'stamp';
  rect: Rect;
  rotation: number;
  /** What it says, or the name of its picture. */
  label: string;
  sublabel?: string;
  image?: StampImage;
}

export interface RichTextRun {
  text: string;
  bold?: true;
  italic?: true;
  underline?: true;
  strike?: true;
  script?: 'sup' | 'sub';
}

export interface CommentFont {
  family: 'helvetica' | 'times' | 'courier';
  bold?: boolean;
  italic?: boolean;
}

export interface CommentTextStyle {
  align?: TextAlign;
  /** A multiple of the text size. */
  lineHeight?: number;
  underline?: boolean;
  underlineStyle?: TextStyle['underlineStyle'];
  strike?: boolean;
}

export interface TextBorder {
  width: number;
  color: Rgb;
  dash?: DashStyle;
}

export interface StampImage {
  format: 'png' | 'jpg';
  binary: BinaryId;
}

export interface NoteAttachment {
  name: string;
  binary: BinaryId;
  mime: string;
  /** In bytes. */
  size: number;
  description?: string;
}

export type ReviewState = 'accepted' | 'rejected' | 'cancelled' | 'completed';
export type MigrationState = 'unset' | 'confirmed' | 'unconfirmed';

export interface AnnotationReview {
  state: ReviewState;
  author: string;
  modified: string;
}

export interface AnnotationReply {
  id: string;
  author: string;
  created: string;
  modified: string;
  contents: string;
  /** The rank in the source page's /Annots of the note that it was read from. */
  origin?: number;
}

export interface AnnotationHistoryEntry {
  date: string;
  author: string;
  action: 'state' | 'text' | 'reply' | 'moved' | 'style' | 'marked';
  /** For "state": null when it was removed. */
  state?: ReviewState | null;
}

/** Whether the comment's text stands on the page. */
export const isWritten = (comment: Annotation): comment is FreeText | Callout =>
  comment.kind === 'freetext' || comment.kind === 'callout';

export const newAnnotationId = () => `opdf-${crypto.randomUUID()}`;
export const newReplyId = () => `opdf-rep-${crypto.randomUUID()}`;
