// What the worker of edited pages answers. A page is named as it was handed over.
import type { MarkedPlace } from '../../../core/accessibility/tags/markedPlaces';
import type { ContentMark } from '../../../core/accessibility/tags/objectTag';
import type { ProposedZones, ShownToo } from '../../../core/accessibility/zones/proposeZones';
import type { PlainShape } from '../../../core/content/plainShapes';
import type { Matrix, Point, Rect } from '../../../core/geometry/geometry';
import type { EditPictures } from '../../../core/pageObjects/applyObjectEdits';
import type { ContentEdits } from '../../../core/pageObjects/contentEdits';
import type { CoveredText } from '../../../core/pageObjects/coveredTexts';
import type { ImageDetails } from '../../../core/pageObjects/imageDetails';
import type { ObjectsAlone } from '../../../core/pageObjects/leaveObjects';
import type { PageObject } from '../../../core/pageObjects/pageObject';
import type { PrintedDrawing } from '../../../core/pageObjects/printedDrawings';
import type { Begun } from '../../../core/pdf/writeNumbered';
import type { TextPlace } from '../../../core/search/prepare';
import type { HitZones } from '../../../core/search/zonesOfHits';
import type { DrawnTable } from '../../../core/tables/findDrawnTables';
import type { EditFlaws } from '../../../core/text/edits/editFlaws';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { WrittenLine } from '../../../core/text/edits/writtenLines';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import type { OcrWord } from '../../../core/text/ocrWord';
import type { PrintedWord, ZoneCuts } from '../../../core/text/rewriting/cutZone';
import type { SeenText } from '../../../core/text/rewriting/hiddenText';

/** What of an edited page is shown. */
export interface Shown {
  /** Another part of it. */
  box?: Rect | undefined;
  /** Only these objects. */
  alone?: ObjectsAlone | undefined;
  /** Those that the edits name. */
  pictures?: EditPictures;
  /** Corrections on a scan: paper covers what was there before. */
  corrected?: readonly TextEdit[];
}

export interface PageReader {
  blocks(page: string): Promise<readonly TextBlock[]>;
  /** Its own images and drawings. */
  objects(page: string): Promise<readonly PageObject[]>;
  /** What it draws besides its text. */
  drawings(page: string): Promise<readonly PrintedDrawing[]>;
  /** Its words that lie unseen under something else. */
  covered(page: string): Promise<readonly CoveredText[]>;
  /** Its tables that have rules, in page space. */
  tables(page: string): Promise<readonly DrawnTable[]>;
  /** Its rules and fills that go with an erased zone. */
  shapesIn(page: string, zone: Rect): Promise<readonly PlainShape[]>;
  /** What the file says of one of them. */
  objectFacts(page: string, object: PageObject): Promise<{ details: ImageDetails | null; mark: ContentMark }>;
  /** Where it shows what its numbers mark. */
  places(page: string): Promise<readonly MarkedPlace[]>;
  /** Where the letters of the edited page lie that a selection on the screen means. */
  zones(page: string, edits: ContentEdits, quads: readonly Rect[]): Promise<readonly Rect[]>;
  /**
   * Where the letters of the edited page lie that a search has found: the zones of each hit. Where some say what a picture
   * shows, `lines` are all that do.
   */
  hits(
    page: string,
    edits: ContentEdits,
    hits: readonly (readonly TextPlace[])[],
    words: readonly OcrWord[],
    fine: boolean,
  ): Promise<{ found: HitZones[]; lines: Rect[] }>;
  /** Where the letters of the edited page lie that go with a zone though part of them is seen beside it. */
  stray(page: string, edits: ContentEdits, zone: Rect): Promise<readonly Rect[]>;
  /** The words of the edited page that lie in a zone. */
  wordsInZone(page: string, edits: ContentEdits, zone: Rect, turn?: Matrix): Promise<readonly PrintedWord[]>;
  /** How its paragraphs lose them. */
  cutZone(page: string, zone: Rect, moves: Readonly<Record<string, Point>>): Promise<readonly ZoneCuts[]>;
  /** Where an edited block will stand; nothing when the edit no longer applies. */
  box(page: string, edit: TextEdit): Promise<Rect | null>;
  /** The lines that it will have. */
  lines(page: string, edit: TextEdit): Promise<readonly WrittenLine[] | null>;
  /** What won't come out right of these edits, with this part of the page as what is seen of it. */
  flaws(page: string, edits: readonly TextEdit[], box?: Rect): Promise<readonly EditFlaws[]>;
  /** The end of the file that begins as `begun` says, and shows the page with its edits. */
  preview(page: string, edits: ContentEdits, begun: Begun, shown: Shown): Promise<Uint8Array>;
  /** Zones for all that the edited page shows, and for what lies on it too. */
  readingZones(page: string, edits: ContentEdits, shownToo: ShownToo, hasLayout: boolean): Promise<ProposedZones>;
  /** What the page shows as text beside its hidden one; null when it has none that is hidden. */
  besideHidden(page: string): Promise<readonly SeenText[] | null>;
  /** The words of its hidden text. */
  hiddenWords(page: string): Promise<readonly OcrWord[]>;
  forget(page: string): Promise<void>;
}
