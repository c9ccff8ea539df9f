import { groupBy } from '../../../shared/groupBy';
import { asciiUrl, bareAddress, correctedUrl } from '../../document/addresses';
import { isInRect, moveAlong, type Rect, unionOf } from '../../geometry/geometry';
import { quadBoxes, quadPoints } from '../../geometry/quadPoints';
import { annotations, removeAnnotations } from '../../pdf/annotations';
import { deleteEntries, dictAt, nameAt, numbersAt, objectAt, setEntry, textAt } from '../../pdf/objects';
import { rectOf } from '../../pdf/pageBoxes';
import type { PDFDict, PDFPage } from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import { isBlank } from '../lines/cells';
import type { PageText, PlacedGlyph } from '../pageText';
import { type BlockPlan, pointIn } from './planBlock';

/** What a letter takes of its baseline. */
type Stretch = readonly [from: number, to: number, y: number];

/**
 * Links of the page's file go where the words go that they lie on, or those that have taken their places. One that has lost
 * all of them goes too: nobody would see it, but it still names an address. One that lies on its own address leads where this
 * leads now. Says how many have gone.
 */
export function moveLinks(page: PDFPage, { runs }: PageText, plans: readonly BlockPlan[]): number {
  const links = annotations(page).filter(({ dict }) => nameAt(dict, 'Subtype') === 'Link');
  const level = plans.filter(({ style }) => style.u[0] > 0.999);
  if (!links.length || !level.length) return 0;
  const gone = new Set(level.flatMap(plan => plan.gone));
  const written = writtenLetters(level);
  const letters = runs.flatMap(run =>
    run.glyphs.flatMap(glyph => {
      const { place, width, text } = glyph;
      if (isBlank(text)) return [];
      const before: Stretch = [place[0], place[0] + width, place[1]];
      const middle = moveAlong(moveAlong(place, run.style.u, width / 2), run.style.n, 0.25 * run.style.fs);
      return {
        glyph,
        middle,
        before,
        size: run.style.fs,
        after: gone.has(run) ? (written.get(glyph) ?? []) : [before],
      };
    }),
  );
  const empty = new Set<PDFDict>();
  for (const { dict } of links) {
    const rect = rectOf(objectAt(dict, 'Rect'));
    if (!rect) continue;
    const quads = quadBoxes(numbersAt(dict, 'QuadPoints')?.map(number => number ?? Number.NaN) ?? []);
    const areas = quads.length ? quads : [rect];
    const under = letters.filter(({ middle }) => areas.some(area => isInRect(middle, area)));
    if (!under.length) continue;
    followAddress(
      dict,
      under.map(({ glyph }) => glyph),
      level,
    );
    const before = under.map(letter => letter.before);
    const after = under.flatMap(letter => letter.after);
    const old = boundsOf(before);
    if (!after.length) {
      // The link may also lie on a picture.
      const height = 2 * Math.max(...under.map(({ size }) => size)) + old[3] - old[1];
      if (rect[3] - rect[1] < height && rect[2] - rect[0] < 2 * (old[2] - old[0])) empty.add(dict);
      continue;
    }

    // One line of text may have become two, and other words stand beside both.
    const isParted = linesOf(before).length === 1 || quads.length > 0;
    const [was, now] = [before, after].map(all => (isParted ? linesOf(all) : [all]).map(boundsOf)) as [Rect[], Rect[]];
    if (was.length === now.length && was.every((line, at) => isNear(line, now[at] as Rect))) continue;
    const boxes = now.map(line =>
      line.map((side, at) => side + (rect[at] as number) - (old[at] as number)),
    ) as unknown as Rect[];
    setEntry(dict, 'Rect', boxes.reduce(unionOf));
    deleteEntries(dict, 'AP', 'AS', 'QuadPoints');
    if (boxes.length > 1) setEntry(dict, 'QuadPoints', quadPoints({ quads: boxes }));
  }
  return empty.size && removeAnnotations(page, ({ dict }) => empty.has(dict));
}

function followAddress(link: PDFDict, letters: readonly PlacedGlyph[], plans: readonly BlockPlan[]) {
  const action = dictAt(link, 'A');
  const url = action && nameAt(action, 'S') === 'URI' && textAt(action, 'URI');
  if (!url) return;
  const before = bareAddress(letters.map(({ text }) => text).join(''));
  const after = bareAddress(wordsNowAt(before, letters, plans));
  const corrected = correctedUrl(url, before, after);
  if (!corrected) return;
  // Other links may have the same one.
  const own = action.clone(link.context);
  setEntry(own, 'URI', textString(asciiUrl(corrected)));
  setEntry(link, 'A', own);
  // What is read aloud of it.
  const told = textAt(link, 'Contents');
  if (told) setEntry(link, 'Contents', textString(told.replaceAll(before, after)));
}

/** The whole words in the places of these letters, if they are written anew and were a whole word. */
function wordsNowAt(before: string, letters: readonly PlacedGlyph[], plans: readonly BlockPlan[]): string {
  const meant = new Set<PlacedGlyph | undefined>(letters);
  for (const { composed, edit } of plans) {
    const places = composed.flatMap(line =>
      line.letters.flatMap(({ letter }) => (meant.has((letter.old ?? letter.like).glyphs[0]?.glyph) ? letter.at : [])),
    );
    const [first, last] = [places[0], places.at(-1)];
    if (first === undefined || last === undefined) continue;
    // « anne@ville.fr;jean@ville.fr » has two links, and the end of a line may have parted an address.
    if (!edit.original.split(/\s+/).map(bareAddress).includes(before)) return '';
    const start = edit.text.slice(0, first).search(/\S*$/);
    return edit.text.slice(start, last + edit.text.slice(last).search(/\s|$/));
  }
  return '';
}

const isNear = (box: Rect, other: Rect) => box.every((side, at) => Math.abs(side - (other[at] as number)) < 0.5);

const linesOf = (letters: readonly Stretch[]) => [...groupBy(letters, ([, , y]) => Math.round(y)).values()];

/** Where the letters stand now that are written anew, by those that they were or look like. */
function writtenLetters(plans: readonly BlockPlan[]) {
  const written = new Map<PlacedGlyph, Stretch[]>();
  const put = (glyph: PlacedGlyph | undefined, stretch: Stretch) =>
    glyph && written.set(glyph, [...(written.get(glyph) ?? []), stretch]);
  for (const plan of plans) {
    for (const { line, by } of plan.moved)
      for (const glyph of line.runs.flatMap(run => run.glyphs)) {
        const [x, y] = [glyph.place[0] + by[0], glyph.place[1] + by[1]];
        put(glyph, [x, x + glyph.width, y]);
      }
    for (const { letters, across } of plan.composed)
      for (const { letter, along } of letters) {
        if (isBlank(letter.text)) continue;
        const [mark] = letter.marks;
        const [x, y] = pointIn(plan, along, across + (mark ? mark.above + mark.pen.ts : 0));
        put((letter.old ?? letter.like).glyphs[0]?.glyph, [x, x + letter.width, y]);
      }
  }
  return written;
}

const boundsOf = (letters: readonly Stretch[]): Rect => [
  Math.min(...letters.map(([from]) => from)),
  Math.min(...letters.map(([, , y]) => y)),
  Math.max(...letters.map(([, to]) => to)),
  Math.max(...letters.map(([, , y]) => y)),
];
