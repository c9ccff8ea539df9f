// What stands around the text of the pages of a document: headers with their logo, footers with the number.
import { centerOf, isInRect, type Rect } from '../../geometry/geometry';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { TextBlock } from '../../text/lines/textBlocks';
import { type PageGeom, toPageRect } from './boxObjects';
import { sharesColumn } from './columns';
import {
  countedRows,
  endsSentence,
  feetOf,
  footnotesAt,
  IN_MARGIN,
  namesOffice,
  numberedHead,
  opensText,
  PAGE_NUMBER,
  plain,
  signersOf,
} from './feet';
import { type NumberInText, numbersIn } from './pageNumbers';
import { type Extents, extentsAt } from './pushes';

/** What a page shows, as its file has it. */
export interface PrintedPage {
  blocks: readonly TextBlock[];
  drawings: readonly PrintedDrawing[];
}

export interface PageFrame {
  /** The paragraphs that belong to it, by their keys. */
  texts: ReadonlySet<string>;
  drawings: ReadonlySet<PrintedDrawing>;
  /** What a page of the same frame doesn't take over. */
  inside: readonly Rect[];
  /** Where its text begins, or a picture above that, from the top of the page as it is seen. */
  top: number;
  /** The picture above the text. */
  picture?: Extents;
  /** Where the text begins of a page that is added after it. */
  nextTop: number;
}

interface Item extends Extents {
  rect: Rect;
  /** What is the same on other pages. */
  says: string;
  block?: TextBlock;
  drawing?: PrintedDrawing;
}

/** Of the height of a page, from its edges. */
const [HEAD, FOOT] = [0.2, 0.14];
/** So many paragraphs. */
const SERIES = 2;
/** In points. */
const SAME_PLACE = 3;
/** In points, between a rule and the note under it. */
const BELOW_RULE = 16;
/** Of a page without text, or after one with a letterhead. */
const USUAL_TOP = 72;
/** Of the height of a page: text begins no higher, and not so far down on small ones. */
const [LEAST_TOP, TOP] = [0.05, 0.1];

const WORD = /\p{L}{3}/u;

function itemsOf({ blocks, drawings }: PrintedPage, rotation: number): Item[] {
  return [
    ...blocks.map(block => ({ block, rect: block.bbox, says: plain(block.flowText) })),
    ...drawings.map(drawing => ({ drawing, rect: drawing.rect, says: `drawing ${drawing.images.length}` })),
  ].map(item => ({ ...item, ...extentsAt(item.rect, rotation) }));
}

const isNear = (a: number, b: number) => Math.abs(a - b) < SAME_PLACE;

const isSame = (a: Item, b: Item) =>
  a.says === b.says &&
  isNear(a.perp[0], b.perp[0]) &&
  (!a.drawing || (isNear(a.along[0], b.along[0]) && isNear(a.along[1], b.along[1])));

const standsBeside = (a: Extents, b: Extents) => {
  const shared = Math.min(a.perp[1], b.perp[1]) - Math.max(a.perp[0], b.perp[0]);
  return shared > 0.5 * Math.min(a.perp[1] - a.perp[0], b.perp[1] - b.perp[0]);
};

/** The name of the office above its address. */
const isLineOver = (
  { along: [left, right], perp, block }: Item,
  { along: [from, to], perp: [, top], block: line }: Item,
) =>
  !!block &&
  block.fontSize === line?.fontSize &&
  Math.abs(perp[0] - top) < block.fontSize &&
  (isNear(left, from) || isNear(left + right, from + to));

/** The number of a page that stands alone. */
const FIRST = /^\s*1\s*$/;

/**
 * The frame of a page: what the pages beside it have at the same place. Of a page that stands alone, the line with its number
 * and the address of the office at its foot: a letterhead stands on the first page only.
 */
export function pageFrame(page: PrintedPage, { view, rotation }: PageGeom, beside: readonly PrintedPage[]): PageFrame {
  const geom = { view, rotation };
  const [bottom, top] = extentsAt(view, rotation).perp;
  const items = itemsOf(page, rotation).filter(({ rect: [x1, y1, x2, y2] }) => x2 > x1 || y2 > y1);
  const isHigh = ({ perp }: Extents) => perp[0] > top - HEAD * (top - bottom);
  const isLow = ({ perp }: Extents) => perp[1] < bottom + FOOT * (top - bottom);
  const neighbours = beside.map(other => itemsOf(other, rotation));
  const isAlike = (other: readonly Item[]) => (item: Item) => other.some(one => isSame(item, one));
  // Letters to many people say the same in the middle, too: each of them stands alone.
  const textsBeside = beside.map(({ blocks }) => blocks);
  const rows = countedRows(page.blocks, geom, textsBeside);
  const isRow = ({ block }: Item) => !!block && rows.has(block.key);
  const inMiddle = items.filter(item => item.block && !isHigh(item) && !isLow(item) && !isRow(item));
  const unlike = (texts: readonly Item[]) => neighbours.filter(other => texts.filter(isAlike(other)).length < SERIES);
  const others = unlike(inMiddle);
  // Numbers in the rows of a table are alike by chance: then only words around it tell.
  const aroundRows = others.length ? [] : unlike(inMiddle.filter(({ says }) => WORD.test(says)));
  const isCell = ({ says, rect }: Item) =>
    !WORD.test(says) || items.some(({ drawing }) => drawing && isInRect(centerOf(rect), drawing.rect));
  const atFoot = feetOf(page.blocks, geom, textsBeside, page.drawings);
  // Pages can have the same footnotes, too.
  const notes = new Set(footnotesAt(page.blocks, geom, atFoot, textsBeside, page.drawings).notes);
  const opens = opensText(page.blocks, geom, textsBeside);
  const signers = signersOf(page.blocks, geom, textsBeside);
  const isOfText = (block: TextBlock, item: Item) =>
    endsSentence(block) || notes.has(block) || isRow(item) || signers.has(block.key) || (isHigh(item) && opens(block));
  const recurs = (item: Item) =>
    !(item.block && isOfText(item.block, item)) &&
    (others.some(other => isAlike(other)(item)) ||
      (!(item.block && isCell(item)) && aroundRows.some(other => isAlike(other)(item))));
  const isFoot = (block: TextBlock) => atFoot.has(block.key) && !notes.has(block);
  const isNumber = ({ isNamed, value, total }: NumberInText) => isNamed || (!!total && value <= total.value);
  const isAlone = (item: Item) =>
    !others.length &&
    !!item.block &&
    (!isHigh(item) || PAGE_NUMBER.test(item.block.flowText)) &&
    (numbersIn(item.block.flowText).some(isNumber) ||
      (isFoot(item.block) && (FIRST.test(item.block.flowText) || namesOffice(item.block.flowText))));
  // A document that numbers its pages has its header on each of them: a logo with one line, where a letterhead has several.
  const logos = items.filter(item => item.drawing?.images.length && isHigh(item));
  const besideLogo = items.filter(
    item => item.block?.flowText.trim() && isHigh(item) && logos.some(logo => standsBeside(item, logo)),
  );
  const counts = items.some(({ block, ...item }) => !!block && isLow(item) && numbersIn(block.flowText).some(isNumber));
  const hasHeader =
    !others.length &&
    counts &&
    logos.length === 1 &&
    besideLogo.length === 1 &&
    besideLogo[0]?.block?.lines.length === 1;
  const header = new Set(hasHeader ? [...logos, ...besideLogo] : []);
  const numbered = numberedHead(page.blocks, geom);
  const isSign = (item: Item) =>
    recurs(item) || isAlone(item) || header.has(item) || (!!item.block && numbered.has(item.block.key));
  // Without its note, it would stand alone on another page.
  const isNoteRule = ({ drawing, perp }: Item) =>
    !!drawing &&
    !drawing.images.length &&
    items.some(item => {
      const below = perp[0] - item.perp[1];
      return !!item.block?.flowText.trim() && Math.abs(below) < BELOW_RULE && !isSign(item);
    });
  const atEdges = items.filter(item => isHigh(item) || (isLow(item) && !isNoteRule(item)));
  const signs = atEdges.filter(isSign);
  // The text of another column may reach down beside the foot of this one, and a signature.
  const isWithFoot = (item: Item) =>
    isLow(item) &&
    signs.some(
      sign =>
        !isHigh(sign) &&
        (item.block
          ? isFoot(item.block) && (standsBeside(item, sign) || isLineOver(item, sign))
          : item.perp[1] < sign.perp[1] + BELOW_RULE || isInRect(centerOf(sign.rect), item.rect)),
    );
  const taken = new Set(others.length ? signs : atEdges.filter(item => signs.includes(item) || isWithFoot(item)));
  // The name of a section may stand in a coloured header, and change from page to page.
  const coloured = [...taken].flatMap(item => (item.drawing && isHigh(item) ? [item.rect] : []));
  const isInHead = ({ rect }: Item) => coloured.some(header => isInRect(centerOf(rect), header));
  const isText = (item: Item) => !!item.block?.flowText.trim() && !taken.has(item) && !isInHead(item);
  // No header stands below text: letters can all have their date at one place, below whom they are addressed to.
  const begun = items.filter(item => isText(item) && item.perp[1] < top - IN_MARGIN);
  const isBelowText = (item: Item) =>
    isHigh(item) && begun.some(text => text.perp[0] > item.perp[1] - 1 && sharesColumn(text, item));
  const below = [...taken].filter(item => item.block && isBelowText(item));
  // Between the rows of a table.
  const isRule = (item: Item) => item.drawing && !item.drawing.images.length && isBelowText(item);
  // The heading of a table is one line.
  const isOnLine = ({ block, perp }: Item) =>
    !!block && below.some(item => Math.abs(item.perp[0] - perp[0]) < 1 && item.block?.fontSize === block.fontSize);
  // Two tables can have a column of one name, at the same height by chance.
  const isOfTable = (item: Item) =>
    !!item.block &&
    items.some(
      table =>
        table.drawing &&
        !taken.has(table) &&
        isInRect(centerOf(item.rect), table.rect) &&
        items.some(other => isText(other) && standsBeside(other, item) && isInRect(centerOf(other.rect), table.rect)),
    );
  const own = new Set([...taken].filter(item => !isOnLine(item) && !isOfTable(item) && !isRule(item)));
  const body = items.filter(item => !own.has(item));

  // From the lowest part of the header to the highest of the footer, and what else stands beside these.
  // A table that goes on from page to page has its heading there again, which is no part of the frame of other pages.
  const isInTable = ({ block, rect }: Item) =>
    !!block && body.some(({ drawing }) => drawing && isInRect(centerOf(rect), drawing.rect));
  const around = [...own].filter(item => !isInTable(item));
  const [heads, feet] = [around.filter(item => isHigh(item)), around.filter(item => !isHigh(item))];
  const high = Math.min(top, ...heads.map(({ perp }) => perp[0] - 0.5));
  const low = Math.max(bottom, ...feet.map(({ perp }) => perp[1] + 0.5));
  const texts = body.filter(item => item.block?.flowText.trim() && !isInHead(item));
  const highest = Math.max(-Infinity, ...texts.map(({ perp }) => perp[1]));
  const [left, right] = extentsAt(view, rotation).along;
  const between = toPageRect(geom, 0, top - high, right - left, Math.max(0, high - low));
  const stray = body.filter(({ perp }) => perp[1] > high || perp[0] < low).map(({ rect }) => rect);
  // Backgrounds lie behind text, and coloured bars at the edge of the page.
  const pictures = body.filter(
    ({ drawing, rect, perp }) =>
      drawing?.images.length &&
      perp[1] < Math.min(high, top - LEAST_TOP * (top - bottom)) &&
      !texts.some(text => isInRect(centerOf(text.rect), rect)),
  );
  const [picture] = pictures.filter(({ perp }) => perp[1] > highest).sort((a, b) => b.perp[1] - a.perp[1]);
  const begins = texts.length ? top - highest : Math.max(USUAL_TOP, top - high);
  // The room of a letterhead is free there.
  const isFirst = !others.length && !aroundRows.length && !heads.length;
  const height = top - bottom;
  const usual = Math.min(USUAL_TOP, TOP * height);
  return {
    texts: new Set([...own].flatMap(({ block }) => block?.key ?? [])),
    drawings: new Set([...own].flatMap(({ drawing }) => drawing ?? [])),
    inside: own.size ? [between, ...stray] : [view],
    top: picture ? top - picture.perp[1] : begins,
    ...(picture && { picture: { along: picture.along, perp: picture.perp } }),
    nextTop: isFirst && (begins < LEAST_TOP * height || begins > usual) ? usual : begins,
  };
}
