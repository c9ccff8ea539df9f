import {
  boundsOf,
  dot,
  inflate,
  intersect,
  isInRect,
  moveAlong,
  type Point,
  type Rect,
  rectCorners,
} from '../../geometry/geometry';
import { sameDirection } from '../fragmentStyle';
import { reachOf } from '../glyphs/letterShape';
import { isBlank } from '../lines/cells';
import type { FragmentStyle, PageText, TextFragment } from '../pageText';
import { directionsOfScan, isScanEdit } from '../scans/erasedAreas';
import { planScan, type ScanPlan, scansOver } from '../scans/writeScans';
import { crowdedPlans } from './crowding';
import { editedLines } from './letters/blockOfRuns';
import type { DocumentFonts } from './letters/documentFonts';
import type { Measured } from './letters/measure';
import { ownFonts } from './letters/ownFonts';
import { type BlockPlan, planBlock } from './planBlock';
import type { TextEdit } from './textEdit';

/** What won't come out right of an edited paragraph. */
export interface EditFlaws {
  /** The key of its block. */
  id: string;
  /** The text has grown over other text. */
  isOver: boolean;
  /** It has more lines now, and the last ones nearly touch the text below, or a rule. */
  isCrowded: boolean;
  /** The text has grown beyond the edge of the page. */
  isCut: boolean;
  /** Letters that no font has: something else is written in their place. */
  missing: readonly string[];
  /** It was read from a picture: it can't be moved. */
  isScan?: true;
}

/** A letter as it is seen: along and across the lines of its text. */
interface SeenLetter {
  box: Rect;
  size: number;
}

/** Letters that came to their places together. */
interface Group {
  style: FragmentStyle;
  letters: readonly SeenLetter[];
  /** Around them. */
  area: Rect;
}

/** In shares of the font size. Letters that share less than that only stand close to each other: see `crowdedPlans`. */
const [CLOSE_BESIDE, CLOSE_ABOVE] = [0.15, 0.03];
/** The same at the edge of the page. */
const BEYOND = 0.12;

/**
 * Of a page's edits, those that have some. Only what a new text brings about is a flaw: pages may have text over text, and
 * where a paragraph has been moved to, the user has seen it. `rules` are the lines that the page draws.
 */
export async function editFlaws(
  text: PageText,
  edits: readonly TextEdit[],
  newFonts: DocumentFonts,
  pageBox: Rect,
  rules: readonly Rect[] = [],
): Promise<EditFlaws[]> {
  const around = { text, fonts: ownFonts(text), newFonts, pageBox };
  const flaws: EditFlaws[] = [];
  const plans: BlockPlan[] = [];
  const scans: [id: string, plan: ScanPlan][] = [];
  for (const edit of edits) {
    const lines = isScanEdit(edit) ? null : editedLines(text, edit);
    if (isScanEdit(edit)) scans.push([edit.id, await planScan(edit, text, newFonts)]);
    else if (lines) plans.push(await planBlock(lines, edit, around));
  }
  const overScan = new Set(scansOver(scans.map(([, plan]) => plan)));
  for (const [id, plan] of scans) {
    const { scan, lines } = plan;
    const { along } = directionsOfScan(scan);
    const sheet = inflate(pageBox, BEYOND * scan.size);
    flaws.push({
      id,
      isOver: overScan.has(plan),
      isCrowded: false,
      isCut: lines.some(({ at, width }) => !isInRect(at, sheet) || !isInRect(moveAlong(at, along, width), sheet)),
      missing: missingIn(lines.flatMap(line => line.parts)),
      isScan: true,
    });
  }

  const gone = new Set(plans.flatMap(plan => plan.gone));
  const staysThere = text.runs.filter(run => !gone.has(run));
  const over = new Set(plansOver(text, plans));
  const crowded = new Set(crowdedPlans(plans, staysThere, rules));
  for (const plan of plans) {
    const { edit, composed, style } = plan;
    const isOut = (letter: SeenLetter) => isBeyond(letter, style, pageBox);
    const isCut = writtenBy(plan).letters.some(isOut) && !lettersBefore(text, plan).some(isOut);
    const isOver = over.has(plan);
    flaws.push({
      id: edit.id,
      isOver,
      isCrowded: !isOver && !isCut && crowded.has(plan),
      isCut,
      missing: missingIn(composed.flatMap(({ letters }) => letters.map(({ letter }) => letter))),
    });
  }
  return flaws.filter(({ isOver, isCrowded, isCut, missing }) => isOver || isCrowded || isCut || missing.length);
}

/** Of all plans of a page, those whose text has grown over other text. */
export function plansOver(text: PageText, plans: readonly BlockPlan[]): BlockPlan[] {
  const gone = new Set(plans.flatMap(plan => plan.gone));
  const staying = new Map(text.runs.flatMap(run => (gone.has(run) ? [] : [[run.key, printed(run)]])));
  const written = new Map(plans.map(plan => [plan, writtenBy(plan)]));
  return plans.filter(plan => {
    const { edit, style } = plan;
    const own = new Set(edit.runs);
    const before = lettersBefore(text, plan);
    const now = written.get(plan) as Group;
    const beside = [...staying].flatMap(([key, group]) =>
      !own.has(key) && sameDirection(group.style, style) ? group : [],
    );
    const others = [...written].flatMap(([other, group]) =>
      other !== plan && sameDirection(group.style, style) ? group : [],
    );
    return [...beside, ...others].some(group => {
      const hit = intersect(group.area, now.area) ? lettersOver(group.letters, now.letters) : [];
      if (!hit.length || lettersOver(group.letters, before).length) return false;
      const around = beside.flatMap(other => (other === group ? [] : other.letters));
      return lettersOver(hit, around).length < hit.length;
    });
  });
}

/** Those of its paragraph as the file has them, moved along with it. */
function lettersBefore(text: PageText, { edit, offset }: BlockPlan) {
  const own = new Set(edit.runs);
  return text.runs.flatMap(run => (own.has(run.key) ? printed(run, offset).letters : []));
}

const missingIn = (written: readonly Pick<Measured, 'missing'>[]) => [
  ...new Set(written.flatMap(part => part.missing ?? [])),
];

const groupOf = (style: FragmentStyle, letters: readonly SeenLetter[]): Group => ({
  style,
  letters,
  area: boundsOf(
    letters.flatMap(({ box: [x1, y1, x2, y2] }): Point[] => [
      [x1, y1],
      [x2, y2],
    ]),
  ),
});

function seen(text: string, [along, across]: Point, width: number, size: number): SeenLetter {
  const { above, below } = reachOf(text || '\ufffd');
  return { box: [along, across + below * size, along + width, across + above * size], size };
}

/** A fragment as it stands, or moved. */
function printed({ glyphs, style }: TextFragment, [x, y]: Point = [0, 0]): Group {
  const { u, n, fs } = style;
  const letters = glyphs
    .filter(({ text }) => !text || !isBlank(text))
    .map(({ text, place, width }) => {
      const at: Point = [place[0] + x, place[1] + y];
      return seen(text, [dot(at, u), dot(at, n)], width, fs);
    });
  return groupOf(style, letters);
}

function writtenBy({ style, offset, moved, composed }: BlockPlan): Group {
  const [x, y] = [dot(offset, style.u), dot(offset, style.n)];
  const added = composed.flatMap(({ letters, across }) =>
    letters.flatMap(({ letter: { text, marks, width, edit, run }, along }) => {
      const characters = isBlank(text) ? [] : Array.from(text);
      const each = width / characters.length;
      const size = edit.size ?? run.style.fs;
      const base = across + (marks[0]?.above ?? 0) + y;
      return characters.map((character, rank) => seen(character, [x + along + rank * each, base], each, size));
    }),
  );
  const others = moved.flatMap(({ line, by }) => line.runs.flatMap(run => printed(run, by).letters));
  return groupOf(style, [...added, ...others]);
}

function isBeyond({ box, size }: SeenLetter, { u, n }: FragmentStyle, pageBox: Rect) {
  const seen = inflate(pageBox, BEYOND * size);
  return rectCorners(box).some(([x, y]) => !isInRect([u[0] * x + n[0] * y, u[1] * x + n[1] * y], seen));
}

/** The letters that share their place with one of the others. */
function lettersOver(letters: readonly SeenLetter[], others: readonly SeenLetter[]): SeenLetter[] {
  return letters.filter(({ box, size }) =>
    others.some(other => {
      const common = intersect(box, other.box);
      const least = Math.min(size, other.size);
      return common && common[2] - common[0] > CLOSE_BESIDE * least && common[3] - common[1] > CLOSE_ABOVE * least;
    }),
  );
}
