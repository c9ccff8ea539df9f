// What `walkDrawings` tells of the pages.
import type { ContentOp, Operand } from '../../content/operands';
import type { PDFDict, PDFObject, PDFStream } from '../../pdf/pdflib';

/** What is painted with. A space that needs no resources is a name, unless these tell what such colours are. */
export interface PaintColor {
  readonly space: PDFObject | undefined;
  readonly pattern?: PDFObject | undefined;
}

export interface DrawingState {
  readonly fill: PaintColor;
  readonly stroke: PaintColor;
  readonly font: PDFDict | undefined;
  /** Of `Tr`: 3 is text that nobody sees. */
  readonly textMode: number;
  readonly overprint: Overprint;
  /** In a stencil: what is drawn has the colour that was chosen around it. */
  readonly hasFixedColor: boolean;
}

export interface Overprint {
  readonly fill: boolean;
  readonly stroke: boolean;
  readonly mode: number;
}

export interface DrawnContent {
  /** From 0: the first that draws it. */
  readonly page: number;
  /** The dictionary of the page, or of the form, pattern or font that is drawn. */
  readonly holder: PDFDict;
  readonly resources: PDFDict | undefined;
  /** What draws it; nothing does a page. */
  readonly outer?: DrawnContent;
  /** Whether it is the appearance of a comment or a field. */
  readonly isAnnotation: boolean;
  /** The colours in which transparent things are mixed there, when a profile tells what they are. */
  readonly blending: PDFObject | undefined;
}

/** Is told what is drawn. A content that is drawn in the same way several times is told once. */
export interface Listener {
  /** Hears of each operation, before it takes effect. */
  operation?(operation: ContentOp, state: DrawingState, place: DrawnContent): void;
  /** Again only when the ink or the overprinting has changed. */
  paint?(ink: PaintColor, isStroke: boolean, state: DrawingState, place: DrawnContent): void;
  text?(codes: Uint8Array, state: DrawingState, place: DrawnContent): void;
  image?(image: PDFStream, state: DrawingState, place: DrawnContent): void;
  /** With its keys as they are written there. */
  inlineImage?(entries: ReadonlyMap<string, Operand>, state: DrawingState, place: DrawnContent): void;
  shading?(shading: PDFObject, state: DrawingState, place: DrawnContent): void;
  /** Graphics parameters that `gs` or a pattern chooses. */
  parameters?(parameters: PDFDict, place: DrawnContent): void;
  /** What the content uses by name, once for each name; undefined when its resources lack it. */
  resource?(kind: string, name: string, resource: PDFObject | undefined, place: DrawnContent): void;
  /** A form that is drawn within itself. */
  loop?(name: string, form: PDFDict, place: DrawnContent): void;
  /**
   * A page, a form, a pattern or a letter of a font, before what it draws. `bytes` is what its streams say; of a damaged
   * one, what is left.
   */
  content?(place: DrawnContent, streams: readonly PDFStream[], bytes: Uint8Array, isDamaged: boolean): void;
}
