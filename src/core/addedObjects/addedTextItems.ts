// The texts that the editor adds, as the rendering engine would read them from the page once it is saved.
import { applyMatrix, invertMatrix, type Matrix, multiplyMatrices } from '../geometry/geometry';
import { localFrame } from '../geometry/viewGeometry';
import { OCR_FONT } from '../ocr/words/ocrTextItems';
import { isRightToLeft } from '../pdfFonts/fontPieces';
import type { PageTextItem } from '../search/prepare';
import type { AddedObject, AddedText } from './addedObject';
import { type PlacedRun, placeText } from './placeText';
import { isTextOfPage } from './textOfPage';
import { loadFaces, textWidth } from './textRuns';

type Items = readonly PageTextItem[];

/** A line of a text in the space of its letters: along the baseline from its first one. */
interface Run {
  item: PageTextItem;
  /** Each with its own place. */
  words: Items;
  fromPage: Matrix;
}

/** In points. */
const LEAST_SPACE = 0.1;

const known = new WeakMap<AddedText, Promise<readonly Run[]>>();

async function makeRuns(object: AddedText): Promise<readonly Run[]> {
  await loadFaces(object.style, object.spans);
  const { matrix, height } = localFrame(object.rect, object.rotation);
  const { runs } = placeText(object);
  return runs.map((run, index) => {
    const { text, x, y, width, size, line } = run;
    const next = runs[index + 1];
    const toPage = multiplyMatrices([1, 0, 0, 1, x, height - y], matrix);
    const letters = multiplyMatrices([size, 0, 0, size, 0, 0], toPage);
    const hasEOL = next?.line !== line;
    const item = { str: text, transform: letters, width, height: size, fontName: OCR_FONT, hasEOL };
    // What is drawn has no spaces that are stretched: a copy needs them.
    const reach = hasEOL ? width : next.x - x;
    const spaced = reach > width + LEAST_SPACE ? { ...item, str: `${text} `, width: reach } : item;
    return { fromPage: invertMatrix(toPage), item: spaced, words: wordsOf(item, run) };
  });
}

function wordsOf(item: PageTextItem, { text, style, width }: PlacedRun): Items {
  const words = isRightToLeft(text) ? [] : Array.from(text.matchAll(/\S+/g));
  if (words.length < 2) return [item];
  // Another font may draw it, stretched to this width.
  const share = width / textWidth(text, style);
  const [a = 1, b = 0, c = 0, d = 1, x = 0, y = 0] = item.transform;
  const widthTo = (end: number) => textWidth(text.slice(0, end), style) * share;
  return words.map(({ 0: word, index }, rank) => {
    const [start, end] = [widthTo(index), widthTo(index + word.length)];
    const along = start / item.height;
    const isLast = rank === words.length - 1;
    return {
      ...item,
      str: isLast ? word : `${word} `,
      transform: [a, b, c, d, x + a * along, y + b * along],
      width: end - start,
      hasEOL: !!item.hasEOL && isLast,
    };
  });
}

function runsOf(object: AddedObject) {
  if (object.kind !== 'text') return [];
  const runs = known.get(object) ?? makeRuns(object);
  known.set(object, runs);
  return runs;
}

interface TextRead {
  id: string;
  runs: readonly Run[];
}

const readAll = (objects: readonly AddedObject[]): Promise<TextRead[]> =>
  Promise.all(objects.map(async object => ({ id: object.id, runs: await runsOf(object) })));

/**
 * What is read of a page's file, with its present texts in place of those that the file has: line by line, or in words. Who
 * selects from one line to the next needs them in their order.
 */
export async function withPresentTexts<Item extends object>(
  items: readonly Item[],
  present: readonly AddedObject[],
  inFile: readonly AddedObject[],
  inWords = false,
): Promise<(Item | PageTextItem)[]> {
  const kept = new Set(present);
  const gone = await readAll(inFile.filter(object => !kept.has(object)));
  const known = new Set(inFile);
  const comers = await readAll(present.filter(object => !known.has(object)));
  const goneWith = items.map(
    item => 'transform' in item && gone.find(text => isOf(text, item as object as PageTextItem)),
  );
  const instead = new Map<number, PageTextItem[]>();
  const added: TextRead[] = [];
  const itemsOf = ({ runs }: TextRead) => runs.flatMap(({ item, words }) => (inWords ? words : item));
  for (const text of comers) {
    const changed = goneWith.findIndex(gone => gone && gone.id === text.id);
    if (changed >= 0) instead.set(changed, [...(instead.get(changed) ?? []), ...itemsOf(text)]);
    else added.push(text);
  }
  const all = items.flatMap((item, at) => [...(instead.get(at) ?? []), ...(goneWith[at] ? [] : [item])]);
  /** What lies anywhere on the page tells nothing of the order of its text. */
  const loose = new Set<object>();
  for (const text of added) {
    const coming = itemsOf(text);
    const isLoose = !isTextOfPage(text.id);
    all.splice(isLoose ? all.length : placeAmong(all, text.runs, loose), 0, ...coming);
    if (isLoose) for (const item of coming) loose.add(item);
  }
  return all;
}

/** Where a text is read among others: before the line that is next below it. */
function placeAmong(items: readonly object[], runs: readonly Run[], loose: ReadonlySet<object>): number {
  const last = runs.at(-1);
  if (!last) return items.length;
  const placeOf = ({ transform }: PageTextItem) => {
    const [, , , , e, f] = transform as Matrix;
    return applyMatrix(last.fromPage, [e, f]);
  };
  // Each word may be a run.
  const extents = runs.map(({ item }) => [placeOf(item)[0], placeOf(item)[0] + item.width] as const);
  const left = Math.min(...extents.map(([start]) => start));
  const right = Math.max(...extents.map(([, end]) => end));
  const texts = items.flatMap((item, index) => {
    if (!('transform' in item) || loose.has(item)) return [];
    const text = item as PageTextItem;
    const [along, above] = placeOf(text);
    return text.str.trim() ? { index, start: along, end: along + text.width, below: -above, size: text.height } : [];
  });
  let next = -1;
  for (const [at, { start, end, below }] of texts.entries())
    if (below > TOLERANCE && start < right && end > left && below < (texts[next]?.below ?? Infinity)) next = at;
  /** What is raised in a line belongs to it. */
  const isSameLine = (a: (typeof texts)[number] | undefined, b: typeof a) =>
    !!a && !!b && Math.abs(a.below - b.below) < Math.max(a.size, b.size) / 2;
  while (isSameLine(texts[next - 1], texts[next])) next--;
  return texts[next]?.index ?? items.length;
}

/** In points. */
const TOLERANCE = 0.5;

/** The engine may read a run in parts. */
function isOf({ runs }: TextRead, { str, transform }: PageTextItem) {
  const [, , , , e, f] = transform as Matrix;
  return runs.some(({ item, fromPage }) => {
    const [along, above] = applyMatrix(fromPage, [e, f]);
    return (
      Math.abs(above) < TOLERANCE &&
      along > -TOLERANCE &&
      along < item.width + TOLERANCE &&
      item.str.normalize('NFKC').includes(str.normalize('NFKC').trim())
    );
  });
}
