import { pageContentBytes } from '../../content/pageContent';
import { addResource } from '../../content/resources';
import { withoutLayer } from '../../content/withoutLayer';
import { fillColor, formatName, formatNumber, operator, place } from '../../content/writeContent';
import { boundsOf, dot, moveAlong, type Point, type Rect, rectCorners } from '../../geometry/geometry';
import { ensureDict } from '../../pdf/objects';
import type { PDFPage } from '../../pdf/pdflib';
import { familyOfName } from '../../pdfFonts/familyOfName';
import type { DocumentFonts, WordPart } from '../edits/letters/documentFonts';
import type { TextEdit } from '../edits/textEdit';
import type { PageWriter } from '../edits/writing/pageWriter';
import { type ContentTag, INITIAL } from '../edits/writing/setting';
import type { PageText, ShownItem, TextFragment } from '../pageText';
import { setPageContent } from '../rewriting/rewriteContent';
import {
  type Area,
  changedLines,
  directionsOfScan,
  erasedAreas,
  isScanEdit,
  liesIn,
  type ScanEdit,
} from './erasedAreas';
import { lettersIn } from './lettersIn';
import type { ScanInfo, ScanLine } from './scanInfo';
import { scanLayers } from './scanLayers';

/** What takes the place of a paragraph of the picture. */
export interface ScanPlan {
  scan: ScanInfo;
  areas: readonly Area[];
  lines: readonly WrittenLine[];
  /** What goes with the old text, its recognised words for the most part. */
  gone: ReadonlySet<ShownItem>;
  /** The fragments that have it. */
  runs: readonly TextFragment[];
}

interface WrittenLine {
  at: Point;
  width: number;
  size: number;
  /** With the fonts of its words. */
  parts: readonly WordPart[];
  /** What each space gets more. */
  stretch: number;
  /** The first places beside the old line that it covers, and where something stood. */
  covers: readonly Point[];
}

/** In shares of the font size: the spaces of a line that is spread to the width of its column are wider by more. */
const LEAST_STRETCH = 0.03;
/** A line that has become shorter fills its column only if its spaces don't get much wider than they were. */
const MOST_STRETCH = 2;
/**
 * In shares of the font size: a space that was wider by so much stands in a justified text, where spaces may become wider
 * by so much.
 */
const [JUSTIFIED, WIDEST] = [0.1, 0.6];
/** The same: where letters come so close to what is beside them, they lie over it. */
const CLOSE = 0.15;
/** In shares of the font size, by how much the ends of justified lines differ. */
const FLUSH = 0.2;

export async function planScan(edit: ScanEdit, text: PageText, fonts: DocumentFonts): Promise<ScanPlan> {
  const areas = erasedAreas(edit);
  const gone = lettersIn(text, areas);
  const keys = new Set(Array.from(gone, letter => letter.run));
  const runs = text.allRuns.filter(run => keys.has(run.key));
  return { scan: edit.scan, areas, lines: await writtenLines(edit, fonts), gone, runs };
}

async function writtenLines(edit: ScanEdit, fonts: DocumentFonts): Promise<WrittenLine[]> {
  const { scan, text } = edit;
  const { along } = directionsOfScan(scan);
  const changed = changedLines(edit);
  const lines: WrittenLine[] = [];
  for (const [rank, words] of text.split('\n').entries()) {
    const line = lineAt(scan, rank);
    if (!line || !changed.has(rank) || !words.trim()) continue;
    const { size = scan.size, bold = scan.bold } = line;
    const parts = await fontsOf(words.trim(), { ...scan, bold }, fonts);
    const perSpace = (parts: readonly WordPart[], text: string) =>
      (line.width - widthOf(parts, size)) / (spacesIn(text) || Infinity);
    const before = (scan.lines[rank] && edit.original.split('\n')[rank]) || '';
    const was = perSpace(await fontsOf(before, { ...scan, bold }, fonts), before);
    const isJustified = was > JUSTIFIED * size || endsFlush(scan, line);
    const most = Math.max(MOST_STRETCH * was, isJustified ? WIDEST * size : 0);
    const needed = perSpace(parts, words.trim());
    const stretch = was > LEAST_STRETCH * size && needed > 0 && needed <= most ? needed : 0;
    const width = widthOf(parts, size) + stretch * spacesIn(words.trim());
    const { before: roomBefore = Infinity, after: roomAfter = Infinity } = scan.lines[rank] ?? {};
    // What ends at a margin grows beyond that rather than over what is before it.
    const right = Math.max(line.width - width, Math.min(0, CLOSE * size - roomBefore));
    const indent = { left: 0, center: (line.width - width) / 2, right }[scan.align];
    const placeAt = (distance: number) => moveAlong([line.x, line.y], along, distance);
    const [from, to] = [-roomBefore - CLOSE * size, line.width + roomAfter + CLOSE * size];
    const covers = [...(indent < from ? [placeAt(from)] : []), ...(indent + width > to ? [placeAt(to)] : [])];
    lines.push({ at: placeAt(indent), width, size, parts, stretch, covers });
  }
  return lines;
}

/** Of all plans of a page, those whose text has grown over something that stays there. */
export const scansOver = (plans: readonly ScanPlan[]) =>
  plans.filter(plan => {
    const gone = plans.flatMap(other => (other === plan ? [] : other.areas));
    return plan.lines.some(({ covers }) => covers.some(([x, y]) => !liesIn(gone, [x, y, x, y])));
  });

const widthOf = (parts: readonly WordPart[], size: number) =>
  parts.reduce((width, part) => width + part.width * size, 0);
const spacesIn = (text: string) => text.match(/\s+/g)?.length ?? 0;

/** Around the paragraph with its new text, in page space. */
export async function scanEditBox(edit: ScanEdit, fonts: DocumentFonts): Promise<Rect> {
  const { along, up } = directionsOfScan(edit.scan);
  const lines = await writtenLines(edit, fonts);
  const corners = lines.flatMap(({ at, width, size }) =>
    [at, moveAlong(at, along, width)].flatMap(end => [-0.2 * size, 0.8 * size].map(rise => moveAlong(end, up, rise))),
  );
  return boundsOf([...rectCorners(edit.scan.erase), ...corners]);
}

/** Whether another line of its paragraph ends at the same edge. */
function endsFlush(scan: ScanInfo, line: ScanLine) {
  const { along } = directionsOfScan(scan);
  const endOf = ({ x, y, width }: ScanLine) => dot([x, y], along) + width;
  return scan.lines.some(other => other !== line && Math.abs(endOf(other) - endOf(line)) < FLUSH * scan.size);
}

/** In the place of the line that was read there, or below the last one. */
function lineAt(scan: ScanInfo, rank: number): ScanLine | undefined {
  const { lines, lineSpacing } = scan;
  const [first, last] = [lines[0], lines.at(-1)];
  if (lines[rank] || !first || !last) return lines[rank];
  const { up } = directionsOfScan(scan);
  const below = dot([first.x - last.x, first.y - last.y], up) + (rank - lines.length + 1) * lineSpacing;
  const [x, y] = moveAlong([first.x, first.y], up, -below);
  return { ...last, x, y, width: first.width };
}

/** A letter that the found font lacks changes the font of its word alone. */
async function fontsOf(text: string, { family, bold, italic }: ScanInfo, fonts: DocumentFonts) {
  const wanted = { families: [family], like: familyOfName(family), bold, italic };
  const parts: WordPart[] = [];
  for (const [word] of text.matchAll(/\S+\s*/g)) parts.push(...(await fonts.write(word, wanted)));
  return parts;
}

/** The operations for a page whose resources are its own by now. `tagOf` tells how a text was tagged. */
export function writeScans(
  page: PDFPage,
  plans: readonly ScanPlan[],
  writer: PageWriter,
  tagOf: (run: TextFragment) => ContentTag | undefined,
): string {
  const cover = paperOf(page);
  return plans
    .flatMap(plan => {
      const [first] = plan.runs;
      const tag = first && tagOf(first);
      return [
        plan.areas.length && writer.within({ ...INITIAL, tag: { name: 'Artifact' } }, cover(plan)),
        plan.lines.length && writer.within({ ...INITIAL, ...(tag && { tag }) }, textOf(plan, writer)),
      ];
    })
    .filter(Boolean)
    .join('\n');
}

/** Where letters lie over the picture of the paper, that is drawn again. Else one colour has to do. */
function paperOf(page: PDFPage) {
  const { background, letterLayer } = scanLayers(page);
  const name =
    background &&
    letterLayer &&
    addResource(ensureDict(page.node, 'Resources'), 'XObject', background.ref, 'OsScanFond');
  return (plan: ScanPlan) =>
    name ? `q ${outlineOf(plan.areas)} W n ${place(background.ctm)} ${formatName(name)} Do Q` : plainPaper(plan);
}

const outlineOf = (areas: readonly Area[]) =>
  areas.flatMap(area => [...area.map((corner, at) => operator(at ? 'l' : 'm', ...corner)), 'h']).join(' ');

const plainPaper = ({ areas, scan }: Pick<ScanPlan, 'areas' | 'scan'>) =>
  `${fillColor(scan.paper)} ${outlineOf(areas)} f`;

/** For a picture of what the page draws itself: it shows neither the old text nor the new one. */
export function coverOldText(page: PDFPage, edits: readonly TextEdit[]): Promise<void> {
  const covers = edits.filter(isScanEdit).map(edit => plainPaper({ areas: erasedAreas(edit), scan: edit.scan }));
  return withoutLayer(page, () => setPageContent(page, pageContentBytes(page), 0, covers.join('\n')));
}

function textOf({ scan, lines }: ScanPlan, writer: PageWriter) {
  const { along, up } = directionsOfScan(scan);
  const operators = ['BT', fillColor(scan.color)];
  let before = '';
  for (const { at, size, parts, stretch } of lines) {
    operators.push(operator('Tm', ...along, ...up, ...at));
    for (const { font, text } of parts) {
      const setting = `${formatName(writer.nameOf(font))} ${operator('Tf', size)}`;
      if (setting !== before) operators.push(setting);
      before = setting;
      const shown = writer.encode(font, text);
      const isStretched = stretch > 0 && /\s$/.test(text);
      operators.push(isStretched ? `[${shown} ${formatNumber((-1000 * stretch) / size)}] TJ` : `${shown} Tj`);
    }
  }
  return [...operators, 'ET'].join('\n');
}
