// Where the paragraphs of a page stand once all of them have made room for each other.
import type { MovedRules } from '../../document/pageRef';
import type { Point, Rect } from '../../geometry/geometry';
import type { CoveredText } from '../../pageObjects/coveredTexts';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { TextBlock } from '../../text/lines/textBlocks';
import type { ArrivedTexts } from './arrivedTexts';
import type { companions } from './besideText';
import { type BoxMove, boxMoves, goBelowObstacles, movedTables, type Obstacle } from './boxMoves';
import type { PageGeom } from './boxObjects';
import type { Margins, NotesArea } from './continuation';
import { pushTogether } from './coveredTogether';
import { flowStage } from './flowStage';
import type { Footnote, NotesMove } from './footnotes';
import { type PlacedDrawing, placedDrawings } from './placedDrawings';
import { placesOf } from './placedTexts';
import { toHundredth } from './pushes';
import type { EditedText } from './standing';
import { changeColumns, keepOnPage, pushesOf, settleDrawings } from './steps';
import type { TableInText } from './tablesInText';
import { whatLeaves } from './whatLeaves';

export interface PlacedParagraph {
  block: TextBlock;
  /** Where it stood when the editor was opened. */
  from: Rect;
  /** How far it stands from there now. */
  by: Point;
  /** By so much it has become longer. */
  longer: number;
}

export interface LeavingParagraph {
  block: TextBlock;
  /** Where it would stand, upright as the page is seen: from its left, and from its top down. */
  x: number;
  top: number;
  width: number;
  height: number;
  /** So far down it may reach, where something below it can't leave the page. */
  end?: number;
  /** So many of its lines still fit on the page. */
  staying: number;
  /** Where the first one stands that doesn't, from the top of the page. */
  goesFrom?: number | undefined;
  /** Of footnotes: those that leave, and where pages have them. */
  notes?: { area: NotesArea; parts: readonly Footnote[] };
}

export interface PageFlow {
  blocks: readonly TextBlock[];
  /** How far each paragraph is pushed, by its key. */
  pushed: ReadonlyMap<string, number>;
  /** What goes to another column: how far from where that push takes it. */
  asides: ReadonlyMap<string, Point>;
  places: readonly PlacedParagraph[];
  drawings: readonly PlacedDrawing[];
  /** What else stands on the page goes with its text. */
  companions: ReturnType<typeof companions>;
  /** Where boxes go that stand among the text or push it, by their ids. */
  boxes: ReadonlyMap<string, BoxMove>;
  /** What no longer fits on the page. */
  leaving: readonly LeavingParagraph[];
  /** What keeps its place at the edges of the page. */
  heads: ReadonlySet<string>;
  feet: ReadonlySet<string>;
  /** Between them and the edges of the page, text can flow. */
  margins: Margins;
  /** For footnotes that come from the page before. */
  foot?: {
    /** Where they end, from the top of the page. */
    end: number;
    hasRule: boolean;
    /** They are numbered from 1 on, and the page's own after them. */
    restarts: boolean;
  };
  /** The rule over footnotes that was added to a page from which all of them leave: its id. */
  goneRule?: string | undefined;
}

export interface ArrivingRows {
  heading: ReadonlySet<string>;
  /** In points. */
  height: number;
}

export interface FlowInputs {
  blocks: readonly TextBlock[];
  drawings?: readonly PrintedDrawing[];
  covered?: readonly CoveredText[];
  /** How far covers follow their words within a paragraph that is typed: by their places in the file. */
  coverMoves?: ReadonlyMap<string, Point>;
  /** By how much some of them had been moved when the editor was opened. */
  movedBefore?: readonly MovedRules[] | undefined;
  now: EditedText;
  /** When the editor was opened. */
  before: EditedText;
  /** What keeps its place at the head of the page, and at its foot. */
  heads?: ReadonlySet<string>;
  feet: ReadonlySet<string>;
  /** The texts of the pages before and after. */
  beside?: readonly (readonly TextBlock[])[];
  /** Text that comes from the page before stands above its own, so high. */
  arriving?: number;
  /** Where that begins, in page space. */
  arrivesAt?: number;
  /** Above its first column. */
  inColumn?: boolean;
  /** Rows that come with it, below the heading of the table with which the page begins: the texts of that, by their keys. */
  arrivingRows?: ArrivingRows | undefined;
  /** What had come from there before. */
  arrived?: ArrivedTexts | undefined;
  geom: PageGeom;
  /** What the text makes room for. */
  obstacles: readonly Obstacle[];
  /** Those that are no drawings of the page. */
  tables?: readonly TableInText[];
  /** Where form fields stand. They can't leave their page, and what stands beside them stays with them. */
  fields?: readonly Rect[];
  /** The same of pictures, stamps and texts that were added. */
  things?: readonly Rect[];
  /** The keys of pictures of the page that can't be taken to another one. */
  held?: ReadonlySet<string>;
  /** Of paragraphs that have changed, and go on on the next page: how many lines stay, by their keys. */
  parted?: ReadonlyMap<string, number>;
  /** Where footnotes come or leave. */
  notes?: NotesMove | undefined;
}

/**
 * Pushes change by as much as what causes them has changed since the editor was opened: a paragraph that makes room for a
 * picture of last week still does. Each step corrects those of the steps before.
 */
export function pageFlow(inputs: FlowInputs): PageFlow {
  const { blocks, heads = new Set(), feet } = inputs;
  const stage = flowStage(inputs);
  const { bounds, drawings, margins, risen, pushedBefore, spacesBefore, spacedBefore } = stage;

  const pushed = pushesOf(stage);
  const downs = goBelowObstacles(stage, pushed);
  const asides = changeColumns(stage, pushed);
  const floorOf = keepOnPage(stage, pushed, asides);
  const { rows, leavingTables, signatures } = settleDrawings(stage, { pushed, asides, floorOf });
  pushTogether(bounds, pushed, key => (spacesBefore.get(key) ?? 0) - (pushedBefore.get(key) ?? 0));
  for (const [key, push] of risen) if (push) pushed.set(key, (pushedBefore.get(key) ?? 0) + push);
  for (const [key, push] of pushed) pushed.set(key, toHundredth(push));

  const { texts, atFoot } = placesOf(stage, pushed, asides);
  const boxes = boxMoves(stage, pushed, { asides, downs });
  const printed = drawings.filter(({ added }) => !added);
  const placed = placedDrawings(printed, inputs, {
    pushed,
    asides,
    texts: new Map(texts.map(({ block, by }) => [block.key, by])),
    rows,
    rowsBefore: spacedBefore.rows,
    leaving: leavingTables,
    risen,
  });
  const leaving = whatLeaves(stage, {
    pushed,
    asides,
    floorOf,
    leavingTables,
    signatures,
    texts,
    atFoot,
    drawings: placed,
    tables: movedTables(stage, boxes),
  });
  const places = [...texts, ...atFoot];
  return { blocks, pushed, asides, places, boxes, ...leaving, heads, feet, margins };
}
