// The pages on which footnotes come, go or count on when a text that refers to them is pasted.
import { loadFaces } from '../../../../core/addedObjects/textRuns';
import { arrivedObjects, isAddedFor } from '../../../../core/advancedEditor/layout/arrivedTexts';
import {
  continueTexts,
  isContinuedNote,
  isContinuedRule,
  isLeavingNote,
  type LeavingNote,
} from '../../../../core/advancedEditor/layout/continuation';
import { feetOf, headsOf } from '../../../../core/advancedEditor/layout/feet';
import { type Footnote, type PageNotes, referenceTo } from '../../../../core/advancedEditor/layout/footnotes';
import { withLeavings } from '../../../../core/advancedEditor/layout/leavings';
import { markBegins, numberedAnew } from '../../../../core/advancedEditor/layout/noteNumbers';
import { partsOfNotes } from '../../../../core/advancedEditor/layout/notesAlong';
import type { Pages } from '../../../../core/document/pageList';
import { newPageId, type PageRef } from '../../../../core/document/pageRef';
import { setTextEdit } from '../../../../core/opening/pageEdits';
import { editOf, makeEdit } from '../../../../core/text/edits/makeEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { applyRangeStyle, type StyleRange, styleAt } from '../../../../core/textStyle/textSpans';
import { DEFAULT_TEXT_STYLE } from '../../../../core/textStyle/textStyle';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { pageDrawings } from '../../../pdf/editing/pageObjects';
import { sizeIn } from '../../../pdf/opening/source';
import { documentState, sourceLookup } from '../../../state/document/document';
import { textStyles } from '../../../state/typing/textStyles';
import type { AppWindow } from '../../../window/appWindow';
import type { CopiedNote } from '../../textEditing/clauseClipboard';
import { type LetterLook, looksOf, pasteLetters, replaceLetters } from '../../textEditing/letterLooks';
import { type Numbered, numberNotes } from './countNotes';
import { rememberedLines } from './flowedPage';
import { leavingLook } from './leavingLook';
import { arrivedNotes, arrivedOn, notesOn } from './pageNotes';
import { geomOf } from './printedPages';

export interface PastedClause {
  pageId: string;
  /** Of its paragraph. */
  key: string;
  at: number;
  text: string;
  notes: readonly CopiedNote[];
  from: string | undefined;
}

/** The footnotes of a page as they are now. Nothing of a page that was added for text: it has none of its own. */
export async function readNotes(app: AppWindow, page: PageRef) {
  const source = app.get(sourceLookup)(page.sourceId);
  const size = sizeIn(source, page);
  if (!source || !size) return undefined;
  const geom = geomOf(size, page);
  const arrived = arrivedObjects(page, geom);
  if (isAddedFor(arrived, source)) return undefined;
  const { pageIndex } = page;
  const neighbours = [pageIndex - 1, pageIndex + 1].filter(index => source.sizes[index]);
  const [blocks, drawings, ...beside] = await Promise.all([
    pageTextBlocks(source, pageIndex),
    pageDrawings(source, pageIndex),
    ...neighbours.map(index => pageTextBlocks(source, index)),
    ...arrived.map(({ style, spans }) => loadFaces(style, spans).then(() => [])),
  ]);
  const notes = arrivedNotes(page, geom);
  const feet = new Set([...feetOf([...blocks, ...notes], geom, beside, drawings), ...notes.map(({ key }) => key)]);
  const asPrinted = { edits: [], boxes: new Map() };
  const inputs = {
    ...{ blocks, drawings, beside, geom, feet, heads: headsOf(blocks, geom, beside) },
    ...{ now: asPrinted, before: asPrinted, obstacles: [] },
  };
  const linesOf = rememberedLines(source, page, geom);
  const arrivedBeside = arrivedOn(app.get(documentState).pages, page, geom, neighbours);
  const drawingsBeside = () => Promise.all(neighbours.map(index => pageDrawings(source, index)));
  return { blocks, geom, own: await notesOn({ page, inputs, linesOf, coming: [], drawingsBeside, arrivedBeside }) };
}

type NotedPage = NonNullable<Awaited<ReturnType<typeof readNotes>>>;

/** A note by itself, as it looks on its page. */
export function asLeaving(app: AppWindow, page: PageRef, note: Footnote, { area }: PageNotes): LeavingNote | undefined {
  const { block, lines } = note.text;
  const look = isContinuedNote({ id: block.key })
    ? note.text
    : leavingLook(app.get(textStyles).installed)(block, makeEdit(block, editOf(page, block), {}), 0);
  return partsOfNotes({ area, parts: [note] }, { look, lines, start: 0 })[0]?.text;
}

/** A note without its mark. */
export const bodyIn = (text: string, mark: string) => text.slice((markBegins(text, mark) ?? 0) + mark.length).trim();

const bodyOf = ({ mark, text: { text, lines }, from, to }: Footnote) =>
  bodyIn(text.slice(lines[from]?.start, lines[to - 1]?.end), mark);

/** Where the line of a note begins in its paragraph, its words, and its end. Nothing where that isn't certain. */
function placeIn(text: string, body: string) {
  const words = text.indexOf(body);
  const start = text.lastIndexOf('\n', words) + 1;
  const end = words + body.length;
  const isAlone = body && words > 0 && text.lastIndexOf(body) === words && /^\W*\d+\W*$/.test(text.slice(start, words));
  return isAlone && /^\s*(\n|$)/.test(text.slice(end)) ? { start, words, end } : undefined;
}

const isNumber = (mark: string) => /^\d+$/.test(mark);

/** Whether each note has a number that follows that of the last one, and it is certain what refers to it. */
const areSound = ({ notes, references, areHeld }: PageNotes, gone: ReadonlySet<Footnote>) =>
  !areHeld &&
  notes.every(
    (note, at) =>
      isNumber(note.mark) &&
      (!at || Number(note.mark) === Number(notes[at - 1]?.mark) + 1) &&
      (gone.has(note) || isCertain(note.mark, references)),
  );

/** Of several « (1) » on the line, some may refer to an annex. */
function isCertain(mark: string, references: PageNotes['references']) {
  const reference = referenceTo(mark, references);
  return reference?.isLevel
    ? references.filter(other => other.mark === mark && other.isLevel).length === 1
    : !!reference;
}

/** The changed pages by their ids; nothing where the notes can't come. */
export async function pagesWithNotes(
  app: AppWindow,
  pages: Pages,
  pasted: PastedClause,
): Promise<ReadonlyMap<string, PageRef> | undefined> {
  const { notes: coming, at, text, key } = pasted;
  await Promise.all(coming.map(({ note: { style, spans } }) => loadFaces(style, spans)));
  const known = new Map<number, ReturnType<typeof readNotes>>();
  async function read(index: number) {
    const page = pages[index];
    const reading = known.get(index) ?? (page ? readNotes(app, page) : Promise.resolve(undefined));
    known.set(index, reading);
    return reading;
  }
  const [to, from] = [pasted.pageId, pasted.from].map(id => pages.findIndex(page => page.id === id)) as [
    number,
    number,
  ];
  const there = await read(to);
  if (!there || !coming.every(({ note }) => isNumber(note.mark))) return undefined;
  const isPasted = (reference: { key: string; at: number }) =>
    reference.key === key && reference.at >= at && reference.at < at + text.length;
  if (there.own) there.own = { ...there.own, references: there.own.references.filter(other => !isPasted(other)) };

  // What was cut takes its notes away; a copy has the same ones again.
  const { own: left } = (await read(from)) ?? {};
  const unreferred = left?.notes.filter(({ mark }) => !referenceTo(mark, left.references)) ?? [];
  const bodies = coming.map(({ note }) => bodyIn(note.text, note.mark));
  const gone = new Set(unreferred.filter(note => bodies.includes(bodyOf(note))));
  if (gone.size && gone.size !== coming.length) return undefined;

  const order = new Map(there.blocks.map((block, index) => [block.key, index]));
  const placeOf = (key: string) => order.get(key) ?? -1;
  const isBefore = ({ mark }: Footnote) => {
    const reference = referenceTo(mark, there.own?.references ?? []);
    if (!reference) return false;
    return reference.key === key ? reference.at < at : placeOf(reference.key) < placeOf(key);
  };
  const before = there.own?.notes.filter(isBefore).length ?? 0;
  if (there.own?.notes.slice(0, before).some(note => !isBefore(note))) return undefined;

  const changed = new Map<string, PageRef>();
  const lookOf = leavingLook(app.get(textStyles).installed);
  /** Answers how many notes the page then has. */
  function renumber(index: number, { own, blocks, geom }: NotedPage, first: number): number | undefined {
    const page = pages[index] as PageRef;
    const staying = own?.notes.filter(note => !gone.has(note)) ?? [];
    const isTarget = index === to;
    const others = isTarget
      ? coming.map(({ at: own, note: { mark } }, number): Numbered => {
          return { key, at: at + own, mark, by: String(first + before + number) };
        })
      : [];
    const numberOf = (number: number) => first + number + (isTarget && number >= before ? coming.length : 0);
    const notes = own ?? {
      notes: [],
      references: [],
      area: coming[0]?.note.area as PageNotes['area'],
      floor: 0,
      areHeld: false,
    };
    let next: PageRef | undefined = numberNotes(
      page,
      { own: { ...notes, notes: staying }, blocks, numberOf, others },
      lookOf,
    );
    for (const note of own?.notes.filter(note => gone.has(note)) ?? []) next = next && withoutNote(next, blocks, note);
    if (next && own && gone.size && !staying.length && !isTarget) next = withoutRule(next, own);
    if (next && isTarget) {
      const numbered = coming.map(({ note }, number) => ({ note, number: first + before + number }));
      const beside = [staying[before - 1], staying[before]].find(note => note && blocks.includes(note.text.block));
      if (beside) next = withLines(next, beside, beside === staying[before - 1], numbered);
      else if (staying.some(({ text }) => blocks.includes(text.block))) return undefined;
      else {
        const arrived = staying.flatMap((note, number) => {
          const leaving = asLeaving(app, page, note, notes);
          return leaving ? { note: leaving, number: numberOf(number) } : [];
        });
        next = withFoot(next, geom, [...arrived.slice(0, before), ...numbered, ...arrived.slice(before)]);
      }
    }
    if (!next) return undefined;
    changed.set(page.id, next);
    return staying.length + (isTarget ? coming.length : 0);
  }

  if (await areNumberedAnew(pages, read)) {
    for (const index of gone.size ? [from, to] : [to]) {
      const noted = await read(index);
      if (!noted || (noted.own && !areSound(noted.own, gone)) || renumber(index, noted, 1) === undefined)
        return undefined;
    }
    return changed;
  }
  const [begin, end] = gone.size ? [Math.min(from, to), Math.max(from, to)] : [to, pages.length - 1];
  let next = await firstNumber(begin, pages, read);
  let last: number | undefined;
  for (let index = begin; index <= end; index++) {
    const noted = await read(index);
    const marks = noted?.own?.notes.map(({ mark }) => Number(mark)) ?? [];
    // Another chapter counts its own.
    const isOther = last !== undefined && marks[0] !== undefined && marks[0] !== last + 1;
    if (isOther && !gone.size) break;
    if (isOther || !noted || (noted.own && !areSound(noted.own, gone))) return undefined;
    last = marks.at(-1) ?? last;
    if (!marks.length && index !== to) continue;
    const count = renumber(index, noted, next);
    if (count === undefined) return undefined;
    next += count;
  }
  return changed;
}

type Read = (index: number) => ReturnType<typeof readNotes>;

/** On each page: the second one that has notes tells. */
async function areNumberedAnew(pages: Pages, read: Read) {
  let isSecond = false;
  for (const index of pages.keys()) {
    const first = (await read(index))?.own?.notes[0]?.mark;
    if (first && isSecond) return first === '1';
    isSecond ||= !!first;
  }
  return false;
}

/** That of the first note from a page on. */
async function firstNumber(begin: number, pages: Pages, read: Read) {
  for (let index = begin; index < pages.length; index++) {
    const first = (await read(index))?.own?.notes[0]?.mark;
    if (first) return Number(first);
  }
  for (let index = begin - 1; index >= 0; index--) {
    const last = (await read(index))?.own?.notes.at(-1)?.mark;
    if (last) return Number(last) + 1;
  }
  return 1;
}

function withoutNote(page: PageRef, blocks: readonly TextBlock[], note: Footnote): PageRef | undefined {
  const { block, lines } = note.text;
  if (!blocks.includes(block))
    return note.from === 0 && note.to === lines.length
      ? { ...page, objects: page.objects.filter(({ id }) => id !== block.key) }
      : undefined;
  const edit = makeEdit(block, editOf(page, block), { pushes: true });
  const place = placeIn(edit.text, bodyOf(note));
  if (!place) return undefined;
  const { start, end } = place;
  const isLast = !edit.text.slice(end).trim();
  const part = isLast
    ? ([Math.max(0, start - 1), edit.text.length] as const)
    : ([start, edit.text.indexOf('\n', end) + 1] as const);
  return setTextEdit([page], page.id, replaceLetters(edit, block, part, ''))[0];
}

const withoutRule = (page: PageRef, { rule }: PageNotes): PageRef => {
  if (!rule) return page;
  return 'kind' in rule
    ? { ...page, objects: page.objects.filter(({ id }) => id !== rule.id) }
    : { ...page, erasedZones: [...(page.erasedZones ?? []), rule.rect] };
};

interface NumberedNote {
  note: LeavingNote;
  number: number;
}

/** New lines in the paragraph of a note beside them, set as that one is. */
function withLines(page: PageRef, beside: Footnote, isAfter: boolean, notes: readonly NumberedNote[]) {
  const { block } = beside.text;
  const edit = makeEdit(block, editOf(page, block), { pushes: true });
  const place = placeIn(edit.text, bodyOf(beside));
  if (!place) return undefined;
  const { start, words, end } = place;
  const looks = looksOf(edit, block);
  const lookAt = (at: number) => styleAt(looks, at) as LetterLook;
  const [begin, , rest] = (/^(\D*)(\d+)(.*)$/s.exec(edit.text.slice(start, words)) ?? []).slice(1) as [
    string,
    string,
    string,
  ];
  let text = '';
  let own: StyleRange<LetterLook>[] = [];
  function add(part: string, style: LetterLook) {
    if (part) own.push({ start: text.length, end: text.length + part.length, style });
    text += part;
  }
  for (const { note, number } of notes) {
    if (isAfter) add('\n', lookAt(end - 1));
    add(begin, lookAt(start));
    add(String(number), lookAt(start + begin.length));
    add(rest, lookAt(words - 1));
    const from = text.length;
    const body = bodyIn(note.text, note.mark);
    const shift = from - note.text.indexOf(body);
    add(body, lookAt(words));
    for (const { start, end, style } of note.spans) {
      const { family: _, size: __, charSpacing: ___, ...formats } = style;
      own = applyRangeStyle(own, Math.max(from, start + shift), Math.min(text.length, end + shift), formats);
    }
    if (!isAfter) add('\n', lookAt(end - 1));
  }
  const at = isAfter ? end : start;
  return setTextEdit([page], page.id, pasteLetters(edit, block, [at, at], text, own))[0];
}

const NOTHING = { texts: [], tables: [], objects: [], comments: [], links: [], zones: [] };

/** All notes of a page whose file has none there, under a rule as on the page of the first. */
function withFoot(page: PageRef, geom: NotedPage['geom'], notes: readonly NumberedNote[]): PageRef {
  const numbers = new Map(notes.map(({ note, number }) => [note, String(number)]));
  const line = {
    start: 0,
    end: 0,
    left: 0,
    width: 0,
    top: 0,
    baseline: 0,
    bottom: 0,
    notes: notes.map(({ note }) => note),
  };
  const texts = continueTexts(
    [{ text: '', style: DEFAULT_TEXT_STYLE, spans: [], lines: [line], width: 0 }],
    [0, Infinity],
  )
    .filter(({ of }) => isLeavingNote(of))
    .map(text => numberedAnew(text, numbers));
  const bare = {
    ...page,
    objects: page.objects.filter(object => !isContinuedNote(object) && !isContinuedRule(object)),
  };
  const foot = { end: 0, hasRule: false, restarts: false };
  return withLeavings(bare, NOTHING, texts, { geom, number: 0, name: newPageId(), foot });
}
