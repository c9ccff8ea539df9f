// What keeps its place at the edges of a page, whatever is written between: its number, what recurs, footnotes.
import { clamp } from '../../../shared/clamp';
import { groupBy } from '../../../shared/groupBy';
import { heaviest } from '../../../shared/heaviest';
import { areaOf, type Rect } from '../../geometry/geometry';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { TextBlock } from '../../text/lines/textBlocks';
import type { PageGeom } from './boxObjects';
import { broughtRows, forwardRows } from './carriedTotals';
import { bandsWithColumns, sharesColumn } from './columns';
import type { Margins } from './continuation';
import { middleOf } from './drawnAround';
import { countsPages, ROMAN_PAGE } from './pageNumbers';
import { type Extents, extentsAt } from './pushes';
import { signersIn } from './signatures';
import { sameAngle } from './standing';
import { textRows } from './textRows';

/** Of the height of a page: so far its head reaches down, and its foot up. */
const EDGE = 0.14;
/** The same text stands on other pages at this height, in points, and small texts of one kind begin at the same place. */
const SAME_PLACE = 3;
export const PAGE_NUMBER =
  /^\W*(?:(?:page|seite|página|p\.)\s*)?\d+(?:\s*(?:\/|sur|of|von|de)\s*\d+)?(?:\W*\b(?:pages?|seite|página))?\W*$/i;
/** Among other words, such as the name of the office. */
const NAMED_NUMBER = /(?:page|seite|página)\s*\d+/i;
const LONGEST = 120;
/** Of the size of the text: footnotes and addresses at the foot are smaller. */
const SMALL = 0.94;
/** In points. No text is set so near to the edge of a sheet, unless it fills the page. */
export const IN_MARGIN = 45;
/** In points. Where the sides are that wide, only a footer ends so low: word processors set it half as high as the text. */
const [WIDE_SIDE, FOOTER_ENDS] = [50, 38];
/** In lines: what stands that far above a foot is no part of it. */
const APART = 2;
/** How long the rule over footnotes is, in points, and as a share of the page's width. */
const [SHORTEST_RULE, LONGEST_RULE] = [30, 0.6];
const THIN = 3;
/** In points, between that rule and the first note. */
const BELOW_RULE = 16;

/** « Article 7 » and « Article 8 » are headings, and no header that counts its pages. */
const COUNTED_PART =
  /^\W*(?:art\.|article|chapitre|titre|section|annexe|clause|partie|lot|chapter|part|schedule|appendix|artikel|kapitel|abschnitt|anlage|teil|artículo|capítulo|sección|anexo|parte)\s*(?:n°\s*)?\d+\W*$/i;

/** What is the same on other pages. */
export const plain = (text: string) =>
  (COUNTED_PART.test(text) ? text : text.replace(ROMAN_PAGE, '$1#').replace(/\d+/g, '#')).trim();

interface Placed extends Extents {
  block: TextBlock;
}

/** Those that can be seen, and are read as the page is. */
const placed = (blocks: readonly TextBlock[], { rotation }: PageGeom): Placed[] =>
  blocks.flatMap(block =>
    areaOf(block.bbox) > 0 && sameAngle(block.angle, rotation) ? { block, ...extentsAt(block.bbox, rotation) } : [],
  );

const isNumber = ({ flowText }: TextBlock) =>
  PAGE_NUMBER.test(flowText) || (flowText.length < LONGEST && NAMED_NUMBER.test(flowText));

/** The end of a sentence from the page before. In contracts it can recur at the same height by chance, and is no header. */
export const endsSentence = ({ flowText }: Pick<TextBlock, 'flowText'>) => /^\p{Ll}[\s\S]*[.;!?]\s*$/u.test(flowText);

const isNear = (a: number, b: number) => Math.abs(a - b) < SAME_PLACE;

/** On one of the pages beside, with another number perhaps. */
function recursIn(beside: readonly (readonly TextBlock[])[], geom: PageGeom) {
  const others = beside.flatMap(blocks => placed(blocks, geom));
  return ({ block, perp }: Placed) =>
    others.some(other => isNear(other.perp[0], perp[0]) && plain(other.block.flowText) === plain(block.flowText));
}

/**
 * Who signs a letter, by the keys of the paragraphs: the name can stand at the same height on the next one. A footer also stands
 * on pages that aren't signed.
 */
export function signersOf(
  blocks: readonly TextBlock[],
  geom: PageGeom,
  beside: readonly (readonly TextBlock[])[],
): ReadonlySet<string> {
  const signing = (texts: readonly TextBlock[]) => new Set(signersIn(placed(texts, geom)).map(({ block }) => block));
  const own = signing(blocks);
  if (!own.size) return new Set();
  const others = beside.map(texts => {
    const signers = signing(texts);
    return texts.filter(block => !signers.has(block));
  });
  const recurs = recursIn(others, geom);
  return new Set(placed([...own], geom).flatMap(text => (recurs(text) ? [] : text.block.key)));
}

/** In lines: rows stand no further apart. */
const ROWS_APART = 3;

const isAtOneEnd = (a: Extents['along'], b: Extents['along']) => isNear(a[0], b[0]) || isNear(a[1], b[1]);

/**
 * The rows of lists and tables that count on, by the keys of their texts. With another number they recur on the pages beside,
 * but also on their own. The totals that a ledger carries from page to page stand at one height, and are rows too.
 */
export function countedRows(
  blocks: readonly TextBlock[],
  geom: PageGeom,
  beside: readonly (readonly TextBlock[])[],
): ReadonlySet<string> {
  const texts = placed(blocks, geom);
  const pages = [texts, ...beside.map(others => placed(others, geom))].map(page =>
    groupBy(page, ({ block }) => plain(block.flowText)),
  );
  const columns = ({ block, along }: Placed) =>
    pages.map(page => (page.get(plain(block.flowText)) ?? []).filter(other => isAtOneEnd(other.along, along)));
  const isOther = (text: Placed) => (other: Placed) => other.block.flowText !== text.block.flowText;
  const recurring = (text: Placed) =>
    pages
      .slice(1)
      .flatMap(page => page.get(plain(text.block.flowText)) ?? [])
      .filter(({ perp }) => isNear(perp[0], text.perp[0]));
  const besideOf = (text: Placed) =>
    texts.filter(({ perp }) => isNear(perp[0], text.perp[0]) || isNear(perp[1], text.perp[1]));
  const isFollowed = (text: Placed) =>
    !!columns(text)[0]?.some(
      other =>
        other !== text &&
        Math.abs(other.perp[0] - text.perp[0]) < ROWS_APART * Math.max(text.block.lineSpacing, text.block.fontSize),
    );
  function counts(text: Placed) {
    // The number of the page stands alone, or beside what recurs.
    if (isNumber(text.block)) {
      const words = besideOf(text).filter(({ block }) => !isNumber(block));
      return isFollowed(text) && words.some(other => isFollowed(other) || !recurring(other).length);
    }
    const there = recurring(text);
    return (
      there.length > 0 &&
      there.every(isOther(text)) &&
      columns(text).some(([first, ...more]) => first && more.some(isOther(first)))
    );
  }
  const counted = texts.filter(counts).flatMap(text => besideOf(text).map(({ block }) => block.key));
  return new Set([...counted, ...forwardRows(blocks, geom), ...broughtRows(blocks, geom)]);
}

/** Of the width of the text: the last line of a paragraph that goes on. */
const FULL_LINE = 0.97;

/** Whether a text ends lower than the others of its page can. That of a letter made to fit on its page can, too. */
function footersOf(texts: readonly Placed[], { along, perp }: Extents) {
  const [left, right] = [Math.min(...texts.map(text => text.along[0])), Math.max(...texts.map(text => text.along[1]))];
  const side = left - along[0];
  /** Signatures stand anywhere. */
  const isAligned = ({ along: [from, to] }: Placed) =>
    isNear(from, left) || isNear(to, right) || isNear(from + to, left + right);
  function flows({ block, along: [left] }: Placed) {
    const column = texts.filter(
      other => other.block !== block && other.block.lines.length > 1 && isNear(other.along[0], left),
    );
    const width = Math.max(...column.map(other => other.along[1] - left));
    return (
      column.length > 0 && (/[.!?:;,]\s*$/.test(block.flowText) || (block.lines.at(-1)?.width ?? 0) > FULL_LINE * width)
    );
  }
  return (text: Placed) => side > WIDE_SIDE && text.perp[0] < perp[0] + FOOTER_ENDS && isAligned(text) && !flows(text);
}

/** « Madame Dubois, 12 mars 2026, page 2 » */
const NUMBERED_LINE = /(?:^|[,;|–—-])\s*(?:page|seite|página)\s*(\d+)(?:\s*(?:\/|sur|of|von|de)\s*\d+)?\s*$/im;

/**
 * From its second page on, a letter can name above the text whom it is for, its date and the page: on no other page, if it
 * has only two. By their keys.
 */
export function numberedHead(blocks: readonly TextBlock[], geom: PageGeom): ReadonlySet<string> {
  const [bottom, top] = extentsAt(geom.view, geom.rotation).perp;
  const texts = placed(blocks, geom).filter(({ block }) => block.flowText.trim());
  const number = texts.find(
    ({ block: { flowText }, perp }) =>
      perp[0] > top - EDGE * (top - bottom) &&
      flowText.length < LONGEST &&
      Number(NUMBERED_LINE.exec(flowText)?.[1] ?? 0) > 1,
  );
  if (!number) return new Set();
  const head = texts.filter(({ perp }) => perp[1] > number.perp[0] + 1);
  const end = Math.min(...head.map(({ perp }) => perp[0]));
  const next = Math.max(...texts.flatMap(text => (head.includes(text) ? [] : text.perp[1])));
  return new Set(end - next > number.block.lineSpacing ? head.map(({ block }) => block.key) : []);
}

/** In letters: no title is that long. */
const LONG_TITLE = 60;

/**
 * Tells a paragraph or title with which the text of a page begins, though the page beside it begins alike: « Subventions versées
 * en 2026 : ». A header is smaller or stands in the margin, or differs in the number of its page alone.
 */
export function opensText(
  blocks: readonly TextBlock[],
  geom: PageGeom,
  beside: readonly (readonly TextBlock[])[],
): (block: TextBlock) => boolean {
  const [, top] = extentsAt(geom.view, geom.rotation).perp;
  const size = usualSize(blocks);
  const others = groupBy(beside.flat(), ({ flowText }) => plain(flowText));
  const baseOf = ({ bbox }: TextBlock) => extentsAt(bbox, geom.rotation).perp[0];
  /** The items of a list have the numbers of others, too, but at any height. */
  const isSame = (block: TextBlock) =>
    !!others
      .get(plain(block.flowText))
      ?.some(
        other =>
          (other.flowText === block.flowText || countsPages(block.flowText, other.flowText)) &&
          (isNear(baseOf(other), baseOf(block)) || !PAGE_NUMBER.test(block.flowText)),
      );
  return block => {
    const { flowText, fontSize, bbox } = block;
    if (fontSize < SMALL * size || extentsAt(bbox, geom.rotation).perp[1] > top - IN_MARGIN) return false;
    if (flowText.length > LONG_TITLE && /[.:;]\s*$/.test(flowText)) return true;
    // The time at which each page was printed may stand beside the title of all.
    return !blocks.some(other => Math.abs(baseOf(other) - baseOf(block)) < 1 && isSame(other));
  };
}

/** The paragraphs of its header, by their keys. */
export function headsOf(
  blocks: readonly TextBlock[],
  geom: PageGeom,
  beside: readonly (readonly TextBlock[])[],
): ReadonlySet<string> {
  const [bottom, top] = extentsAt(geom.view, geom.rotation).perp;
  const recurs = recursIn(beside, geom);
  const rows = countedRows(blocks, geom, beside);
  const opens = opensText(blocks, geom, beside);
  const numbered = numberedHead(blocks, geom);
  const texts = placed(blocks, geom).sort((a, b) => b.perp[0] - a.perp[0]);
  /** A number of the text's own size, with words of the page beside it. */
  const isOfRow = ({ block, perp }: Placed) =>
    opens(block) && texts.some(other => Math.abs(other.perp[0] - perp[0]) < 1 && /\p{L}/u.test(other.block.flowText));
  const isHead = (text: Placed) =>
    text.perp[0] > top - EDGE * (top - bottom) &&
    !rows.has(text.block.key) &&
    (numbered.has(text.block.key) ||
      (PAGE_NUMBER.test(text.block.flowText) && !isOfRow(text)) ||
      (recurs(text) && !endsSentence(text.block) && !opens(text.block)));
  const end = texts.findIndex(text => !isHead(text));
  const heads = new Set(texts.slice(0, end < 0 ? undefined : end));
  // The first number of a table can stand where that of another page does: it goes with its row.
  for (const row of heads.size < texts.length ? textRows(texts) : [])
    if (2 * row.filter(text => heads.has(text)).length < row.length) for (const text of row) heads.delete(text);
  return new Set(Array.from(heads, ({ block }) => block.key));
}

/** The size in which most of a page is written. */
const usualSize = (blocks: readonly TextBlock[]) =>
  heaviest(blocks.map(({ fontSize, flowText }) => [fontSize, flowText.length] as const)) ?? 0;

/**
 * The paragraphs at its foot, by their keys: page numbers, what the pages beside it have there too, footnotes, and what
 * stands in the lower margin.
 */
export function feetOf(
  blocks: readonly TextBlock[],
  geom: PageGeom,
  beside: readonly (readonly TextBlock[])[],
  drawings: readonly PrintedDrawing[] = [],
): ReadonlySet<string> {
  const view = extentsAt(geom.view, geom.rotation);
  const [bottom, top] = view.perp;
  const texts = placed(blocks, geom).sort((a, b) => a.perp[1] - b.perp[1]);
  const recurs = recursIn(beside, geom);
  const isLow = ({ perp }: Placed) => perp[1] < bottom + EDGE * (top - bottom);
  // Above a table that can be changed, a page may have less text than at its foot.
  const higher = texts.filter(text => !isLow(text)).map(({ block }) => block);
  const size = usualSize(higher.length ? higher : blocks);
  const isSmall = ({ block }: Placed) => block.fontSize < SMALL * size;
  const isFooter = footersOf(texts, view);
  const between = [texts, ...beside.map(others => placed(others, geom))].flatMap(page => smallBetween(page, isSmall));
  const isInText = ({ block, along }: Placed) =>
    between.some(
      other =>
        Math.abs(other.block.fontSize - block.fontSize) < 0.1 && Math.abs(other.along[0] - along[0]) < SAME_PLACE,
    );
  /** An address at the foot has more room above it. */
  const goesOn = (text: Placed, roof: number) => {
    const highest = Math.max(...texts.flatMap(({ perp }) => (perp[1] < roof + THIN ? perp[1] : [])));
    return roof - highest < APART * text.block.lineSpacing && isInText(text);
  };
  const feet = new Set<Placed>();
  const notes = drawings.map(({ rect }) => notesUnder(extentsAt(rect, geom.rotation), view, texts, texts));
  const rule = Math.max(-Infinity, ...notes.flatMap(found => found?.rule ?? []));
  for (const text of notes.flatMap(found => found?.notes ?? [])) feet.add(text);

  const pictures = drawings
    .map(({ rect }) => extentsAt(rect, geom.rotation))
    .filter(({ perp }) => perp[1] - perp[0] > THIN);
  const rows = countedRows(blocks, geom, beside);
  const isSign = (text: Placed) => recurs(text) && !rows.has(text.block.key);
  const signers = signersOf(blocks, geom, beside);
  const cells = new Set(pictures.flatMap(picture => cellsIn(picture, texts, isSign)));
  // From the lowest line up: what stands above text that flows isn't the foot, even if it recurs.
  for (const [at, text] of texts.entries()) {
    if (feet.has(text)) continue;
    if (cells.has(text) || rows.has(text.block.key) || signers.has(text.block.key)) break;
    // A long note begins higher.
    const isOnFoot = isSmall(text) && [...feet].some(foot => isSmall(foot) && isRightAbove(text, foot));
    if (!isLow(text) && !isOnFoot) break;
    // Several small lines are one foot. Below a picture stands its caption.
    const larger = texts.slice(at + 1).filter(other => !isSmall(other));
    const above = [...larger, ...pictures].filter(({ perp }) => perp[0] > text.perp[1] - THIN);
    const roof = Math.min(...above.map(({ perp }) => perp[0]));
    const gap = roof - text.perp[1];
    const below = Math.max(...Array.from(feet, ({ perp }) => perp[1]));
    const isApart = text.perp[0] > below + APART * text.block.lineSpacing || (rule > 0 && text.perp[0] > rule);
    // The text of a full page may stand right above them.
    const isOffice = isSmall(text) && namesOffice(text.block.flowText);
    const hasRoom = (gap > text.block.lineSpacing || isOffice) && !(feet.size && isApart);
    const isInMargin = text.perp[1] < bottom + IN_MARGIN || isFooter(text) || (isSmall(text) && !goesOn(text, roof));
    const isOfFoot = isSmall(text) && [...feet].some(foot => isLineOver(text, foot));
    if (!isNumber(text.block) && !recurs(text) && !isOfFoot && !(hasRoom && isInMargin)) break;
    feet.add(text);
  }
  return new Set(Array.from(feet, ({ block }) => block.key));
}

/** Quotations and lists can be small too: those with larger text above and below. */
function smallBetween(texts: readonly Placed[], isSmall: (text: Placed) => boolean) {
  const larger = texts.filter(text => !isSmall(text)).map(middleOf);
  const [lowest, highest] = [Math.min(...larger), Math.max(...larger)];
  return texts.filter(text => isSmall(text) && middleOf(text) > lowest && middleOf(text) < highest);
}

/** The texts of a table that ends the page: no foot has rows of its own, unless all of it recurs. */
function cellsIn(table: Extents, texts: readonly Placed[], recurs: (text: Placed) => boolean) {
  const [low, high] = table.perp;
  const inside = texts.filter(text => sharesColumn(text, table) && middleOf(text) > low && middleOf(text) < high);
  const rows = bandsWithColumns(inside).filter(columns => columns.length > 1);
  return rows.length > 1 && !inside.every(recurs) ? inside : [];
}

/** Of the size of the text: the mark with which a note begins is raised. */
const RAISED = 0.75;
const NOTE_MARK = /^[\d*†‡]{1,3}\W*$/u;
const NOTE_BEGINS = /^\(?(?:\d{1,3}|[*†‡]{1,3})(?!\d)\W*\p{L}/u;
/** « 12 bis, rue Haute » stands in the footer of an office. */
const STREET =
  /(?<!\d)\d{1,4}(?:\s?(?:bis|ter|quater))?,?\s+(?:rue|avenue|av|boulevard|bd|place|quai|all[ée]e|chemin|route|impasse|cours|square|passage|faubourg)(?!\p{L})/iu;
/** With an address or a number to call, a line at the foot is that of the office, unless it tells who gets a copy. */
const CONTACT =
  /\S@\S+\.\p{L}|\bwww\.|\bsiret\b|(?<!\p{L})(?:t[ée]l|t[ée]l[ée]phone|tel[ée]fono|telefon|phone|fax)(?!\p{L})|(?<!\d)\d{2}(?:[ .]\d{2}){4}(?!\d)/iu;
const TOWN = /(?<!\d)\d{5} \p{Lu}\p{L}/u;
const OF_LETTER =
  /^\W*(?:p\.?\s?[js]|pi[èe]ces?|copies?|copy|cc|annexes?|destinataires?|ampliations?|encl?|enclosures?|anlagen?|verteiler|kopie|anexos?|copia)(?!\p{L})/iu;

export const namesOffice = (text: string) =>
  [CONTACT, TOWN, STREET].some(address => address.test(text)) && !OF_LETTER.test(text);

/** Of the size of its letters: so far the lines of a note may be indented. */
const HANGING = 4;

const isRightAbove = (text: Placed, foot: Placed) =>
  sharesColumn(text, foot) && Math.abs(text.perp[0] - foot.perp[1]) < text.block.lineSpacing;

/** The name of an office above its address. */
const isLineOver = (text: Placed, foot: Placed) =>
  text.block.fontSize === foot.block.fontSize &&
  isRightAbove(text, foot) &&
  (isAtOneEnd(text.along, foot.along) || isNear(text.along[0] + text.along[1], foot.along[0] + foot.along[1]));

const isMark = ({ fontSize, flowText }: TextBlock, size: number) =>
  fontSize < RAISED * size && NOTE_MARK.test(flowText);

function beginsRaised({ spans: [mark], flowText }: TextBlock) {
  return !!mark?.rise && mark.rise > 0 && NOTE_MARK.test(flowText.slice(mark.start, mark.end));
}

/**
 * The rule over footnotes and what stands below it, if this is one: that is smaller or begins with a mark. Beside it, another
 * column may go on.
 */
function notesUnder({ along, perp }: Extents, view: Extents, texts: readonly Placed[], page: readonly Placed[]) {
  const length = along[1] - along[0];
  const wide = view.along[1] - view.along[0];
  if (perp[1] - perp[0] > THIN || length < SHORTEST_RULE || length > LONGEST_RULE * wide) return undefined;
  const size = usualSize(page.map(({ block }) => block));
  const notes = texts.filter(
    text => text.perp[1] < perp[1] + THIN && (text.along[0] < along[1] || text.block.fontSize < SMALL * size),
  );
  const [highest] = notes.toSorted((a, b) => b.perp[1] - a.perp[1]);
  if (!highest || perp[0] - highest.perp[1] > BELOW_RULE) return undefined;
  const line = notes.filter(text => text.perp[1] > highest.perp[0]);
  const [first] = line.sort((a, b) => a.along[0] - b.along[0]);
  const isMarked = first && (beginsRaised(first.block) || isMark(first.block, size));
  // The last page of a document can have more notes than text.
  const isLow = perp[1] < middleOf(view) && NOTE_BEGINS.test(highest.block.flowText);
  const above = isLow ? page.filter(text => text.perp[0] > perp[0] && text.block.lines.length > 2) : [];
  const most = Math.max(size, usualSize(above.map(({ block }) => block)));
  const isSmall = notes.every(({ block }) => block.fontSize < SMALL * most);
  return Math.abs((first?.along[0] ?? 0) - along[0]) < BELOW_RULE && (isMarked || isSmall)
    ? { rule: perp[1], notes }
    : undefined;
}

/** The paragraphs of a page that hold its footnotes, from above, and the rule over them. `feet` are all that stand there. */
export function footnotesAt(
  blocks: readonly TextBlock[],
  geom: PageGeom,
  feet: ReadonlySet<string>,
  beside: readonly (readonly TextBlock[])[],
  drawings: readonly PrintedDrawing[],
): { notes: readonly TextBlock[]; rule?: PrintedDrawing } {
  const view = extentsAt(geom.view, geom.rotation);
  const texts = placed(blocks, geom).sort((a, b) => b.perp[1] - a.perp[1]);
  const recurs = recursIn(beside, geom);
  const low = texts.filter(({ block }) => feet.has(block.key) && block.flowText.trim());
  /** « 2 of 3 » and « 2 | Page » begin like notes. */
  const isMarked = ({ block: { flowText } }: Placed) =>
    NOTE_BEGINS.test(flowText) && !PAGE_NUMBER.test(flowText) && flowText.search(STREET) !== 0;
  const found = drawings.flatMap(rule => {
    const under = notesUnder(extentsAt(rule.rect, geom.rotation), view, low, texts);
    return under ? { rule, under: under.notes } : [];
  });
  const [first] = found;
  if (found.length > 1) return { notes: [] };
  const candidates = low.filter(text => !first || first.under.includes(text));
  // A raised number can be a paragraph of its own, on the line of its note.
  const isOnLine = (mark: Placed, text: Placed) =>
    mark !== text &&
    NOTE_MARK.test(mark.block.flowText) &&
    text.along[1] > mark.along[1] &&
    Math.abs(mark.perp[1] - text.perp[1]) < text.block.fontSize / 2;
  const isNote = (text: Placed) =>
    isMarked(text) || (!!first && candidates.some(other => isOnLine(other, text) || isOnLine(text, other)));
  const notes: Placed[] = [];
  for (const text of candidates) {
    const last = notes.at(-1);
    const isOther = !isNote(text) && (PAGE_NUMBER.test(text.block.flowText) || recurs(text));
    const isNext = last
      ? last.perp[0] - text.perp[1] < text.block.lineSpacing &&
        Math.abs(text.along[0] - last.along[0]) < HANGING * text.block.fontSize
      : !!first || isNote(text);
    if (isOther || !isNext) break;
    notes.push(text);
  }
  return { notes: notes.map(({ block }) => block), ...(first && notes.length > 0 && { rule: first.rule }) };
}

/** So near above the foot of a page, in points, a rule belongs to it. */
const OVER_FOOT = 15;

/** Whether rules, fills or pictures keep their place with the feet of a page. */
export function isAtFoot(rect: Rect, feet: readonly Extents[], { view, rotation }: PageGeom) {
  const top = Math.max(...feet.map(({ perp }) => perp[1]));
  const [low, high] = extentsAt(rect, rotation).perp;
  const [bottom, head] = extentsAt(view, rotation).perp;
  // A logo beside the line with the number is higher than that.
  return high < top + OVER_FOOT || (low < top && high < bottom + EDGE * (head - bottom));
}

/** The rule under a header, which is nearer to that than to the text. `head` is how far down the header reaches. */
export function isUnderHead({ perp: [low, high] }: Extents, head: number, texts: readonly Extents[]) {
  const highest = Math.max(...texts.flatMap(({ perp }) => (perp[1] < head ? perp[1] : [])));
  return high - low <= THIN && low > highest && head - high < low - highest;
}

/** Between the flowing text and its foot, in points: a word processor leaves half a centimetre. */
const ABOVE_FOOT = 12;
/** The same above a footnote. */
export const ABOVE_NOTE = 3;
/** In lines: text that ends higher above the foot doesn't fill its page. */
const FULL = 2;
const [LEAST_MARGIN, MOST_MARGIN] = [36, 72];
/** Of a line: a page that is full may have had room for a part of one more. */
const PART_OF_LINE = 0.5;

/** Of a page without text, in points. */
const USUAL: Margins = { top: 72, bottom: 36 };

/**
 * Between which heights text can flow, from the edges of the page as it is seen. What other pages leave free at their foot
 * is free here too.
 */
export function textMargins(
  blocks: readonly TextBlock[],
  geom: PageGeom,
  fixed: ReadonlySet<string>,
  beside: readonly (readonly TextBlock[])[],
  drawings: readonly PrintedDrawing[] = [],
): Margins {
  const view = extentsAt(geom.view, geom.rotation);
  const [low, high] = view.perp;
  const all = placed(blocks, geom);
  const flowing = all.filter(({ block }) => !fixed.has(block.key) && block.flowText.trim());
  if (!flowing.length) return USUAL;
  const lowest = Math.min(...flowing.map(({ perp }) => perp[0])) - low;
  const feet = all.filter(({ block, perp }) => fixed.has(block.key) && perp[1] < (low + high) / 2);
  const lines = drawings.flatMap(({ rect }) =>
    isAtFoot(rect, feet, geom) ? extentsAt(rect, geom.rotation).perp[1] : [],
  );
  const foot = Math.max(...feet.map(({ perp }) => perp[1]), ...lines) - low;
  const hasNotes = footnotesAt(blocks, geom, fixed, beside, drawings).notes.length > 0;
  const side = Math.min(...flowing.map(({ along }) => along[0])) - view.along[0];
  // By a line of room, the foot is known as such when the page is read again.
  const line = Math.max(...feet.map(({ block }) => block.lineSpacing));
  const room = hasNotes ? ABOVE_NOTE : Math.max(ABOVE_FOOT, line + 1);
  const free = feet.length ? foot + room : clamp(side, LEAST_MARGIN, MOST_MARGIN);
  const ends = hasNotes
    ? []
    : beside.flatMap(others => {
        const otherFeet = feetOf(others, geom, [blocks]);
        // Text that ends above footnotes doesn't tell how far it may reach without them.
        if (footnotesAt(others, geom, otherFeet, [blocks], []).notes.length) return [];
        const own = new Set([...otherFeet, ...headsOf(others, geom, [blocks])]);
        const texts = placed(others, geom).filter(({ block }) => !own.has(block.key) && block.flowText.trim());
        const [last] = texts.sort((a, b) => a.perp[0] - b.perp[0]);
        const end = last ? last.perp[0] - low : Infinity;
        const line = last?.block.lineSpacing ?? 0;
        return end < free + FULL * line ? end - PART_OF_LINE * line : [];
      });
  return {
    top: clamp(high - Math.max(...flowing.map(({ perp }) => perp[1])), 18, 108),
    bottom: Math.min(lowest, Math.max(free, ends.length ? Math.min(...ends) : 0)),
  };
}
