// The list of the files on a cover. It is a text that the editor has added to the page, so that it can follow the files.
import { type AddedObject, type AddedText, newObjectId } from '../addedObjects/addedObject';
import { fitText } from '../addedObjects/fitText';
import { layoutTextObject, wrapText } from '../addedObjects/textLayout';
import { textWidth } from '../addedObjects/textRuns';
import type { Attachment } from '../document/attachment';
import { changePages, type Pages } from '../document/pageList';
import { FRAME_PADDING, type TextSpan, type TextStyle } from '../textStyle/textStyle';
import { DARK, GREY, gathered, HEIGHT, MARGIN, NAVY, type Summary, WIDTH } from './coverLines';
import { sizeLabel } from './pieceLine';

/** What stands of the list on one page. Each part is one text: where its lines break is only seen. */
export interface ListedFiles {
  /** It ends with the number of the files. Only the first page has it. */
  heading?: string | undefined;
  entries: readonly string[];
  /** How to open them. Only the last page has it. */
  advice?: string | undefined;
}

/** A long name must not leave it. */
const BULLET = '•\xa0\xa0';
/** Shorter ones fit in a line. */
const LONG_WORD = /[^ \n]{40,}/g;
const AFTER_NAME = ' — ';
const COUNT = /\((\d+)\)$/;

const LINE_WIDTH = WIDTH - 2 * MARGIN;
const SIZE = 11;
/** No page has room for so many. */
const MOST_ON_PAGE = 50;
/** Of the usual size: files that are added to a full page make its letters smaller. */
const SCALES = [1, 0.9, 0.8, 0.7];
const STYLE: TextStyle = { family: 'helvetica', size: SIZE, bold: false, italic: false, color: DARK, lineHeight: 1.55 };

export const entryOf = (name: string, size?: number, mention = '') =>
  `${BULLET}${name}${size === undefined ? '' : `${AFTER_NAME}${sizeLabel(size)}`}${mention}`;

/** Names that scanners and registers give have no spaces, and may be wider than the page. */
function breakWord(word: string, style: TextStyle): string {
  const lines = [''];
  for (const letter of word) {
    const line = lines.at(-1) + letter;
    if (textWidth(line, style) <= LINE_WIDTH) lines[lines.length - 1] = line;
    else lines.push(letter);
  }
  return lines.join('\n');
}

function textOf(
  { heading, entries, advice }: ListedFiles,
  place: Pick<AddedText, 'id' | 'rect' | 'rotation'>,
  scale = 1,
): AddedText {
  const style = { ...STYLE, size: SIZE * scale };
  const broken = entries.map(entry => entry.replace(LONG_WORD, word => breakWord(word, style)));
  const list = [...(heading ? [heading] : []), ...broken].join('\n');
  const text = advice ? `${list}\n\n${advice}` : list;
  const spans: TextSpan[] = [
    ...(heading ? [{ start: 0, end: heading.length, style: { size: 12 * scale, bold: true, color: NAVY } }] : []),
    ...(advice ? [{ start: list.length + 2, end: text.length, style: { size: 10 * scale, color: GREY } }] : []),
  ];
  const wrapped = wrapText(text, style, spans, LINE_WIDTH + 2 * FRAME_PADDING);
  return fitText({ ...place, kind: 'text', text: wrapped, style, spans });
}

export function summaryText({ text, at: [x, y], size, color }: Summary): AddedText {
  const style = { ...STYLE, size, color };
  const { lines } = layoutTextObject(text, style);
  const corner = [x - FRAME_PADDING, y + (lines[0]?.baseline ?? 0)] as const;
  return fitText({ id: newObjectId(), kind: 'text', rect: [...corner, ...corner], rotation: 0, text, style });
}

/** Undefined for any other text. */
function partsOf(text: string): ListedFiles | undefined {
  const [list = '', ...after] = text.split('\n\n');
  const asOne = (part?: string) => part?.replaceAll('\n', ' ');
  const entries = list ? list.split(new RegExp(`\n(?=${BULLET})`)) : [];
  const heading = entries[0]?.startsWith(BULLET) ? undefined : asOne(entries.shift());
  const isList = after.length < 2 && (heading ? COUNT.test(heading) : entries.length + after.length > 0);
  return isList ? { heading, entries, advice: asOne(after[0]) } : undefined;
}

/** What an entry tells after the name of its file, in one line. Nothing when it is another file's. */
function afterName(entry: string, name: string): string | undefined {
  let at = 0;
  for (const letter of entryOf(name)) {
    // A line ends in place of a space, or within a long word.
    const isSpace = letter === ' ' && entry[at] === '\n';
    if (!isSpace && entry[at] === '\n') at++;
    if (!isSpace && !entry.startsWith(letter, at)) return undefined;
    at += letter.length;
  }
  const rest = entry.slice(at).replaceAll('\n', ' ');
  return !rest || rest.startsWith(AFTER_NAME) ? rest : undefined;
}

/** How many entries end above the lower margin. */
function countAbove({ text, style, spans, rect }: AddedText): number {
  const { lines } = layoutTextObject(text, style, spans);
  const firstBelow = lines.findIndex(({ baseline }) => rect[3] - baseline < MARGIN);
  const isAbove = text.split('\n').slice(0, firstBelow < 0 ? undefined : firstBelow + 1);
  const begun = isAbove.filter(line => line.startsWith(BULLET)).length;
  // The line below may be the end of the last one.
  return firstBelow < 0 || isAbove.at(-1) === '' ? begun : begun - 1;
}

const isRoomy = ({ rect }: AddedText) => rect[1] >= MARGIN / 2;

/** The texts of a list, for one page after the other. On the first, which may have no room, it begins at this height. */
export function listTexts(files: ListedFiles, height: number): (AddedText | undefined)[] {
  const texts: (AddedText | undefined)[] = [];
  let rest: ListedFiles | undefined = files;
  for (let top = height; rest; top = HEIGHT - MARGIN) {
    const corner = [MARGIN - FRAME_PADDING, top, MARGIN - FRAME_PADDING, top] as const;
    const place = { id: newObjectId(), rect: corner, rotation: 0 };
    const { heading, entries, advice }: ListedFiles = rest;
    // To lay out all would take long for thousands of files.
    const isLast = entries.length <= MOST_ON_PAGE;
    const next = textOf(
      { heading, entries: entries.slice(0, MOST_ON_PAGE), advice: isLast ? advice : undefined },
      place,
    );
    if (isLast && isRoomy(next)) return [...texts, next];
    const count = Math.max(countAbove(next), texts.length ? 1 : 0);
    texts.push(count ? textOf({ heading, entries: entries.slice(0, count) }, place) : undefined);
    rest = { heading: count ? undefined : heading, entries: entries.slice(count), advice };
  }
  return texts;
}

/** One that is on pages already, in one text a page. */
interface FoundList {
  /** What the cover says. */
  count: number;
  texts: readonly (ListedFiles & { object: AddedText })[];
}

function listsOn(pages: Pages): FoundList[] {
  const lists: FoundList[] = [];
  let texts: FoundList['texts'] = [];
  for (const object of pages.flatMap(({ objects }) => objects)) {
    const parts = object.kind === 'text' ? partsOf(object.text) : undefined;
    if (object.kind !== 'text' || !parts) continue;
    texts = [...(parts.heading ? [] : texts), { ...parts, object }];
    const count = Number(COUNT.exec(texts[0]?.heading ?? '')?.[1] ?? -1);
    const listed = texts.reduce((sum, { entries }) => sum + entries.length, 0);
    if (parts.advice && (listed === count || listed === 0)) lists.push({ count, texts });
  }
  return lists;
}

/** What covers say of how many files there are. */
const summariesOn = (pages: Pages, count: number) =>
  pages
    .flatMap(({ objects }) => objects)
    .filter(object => object.kind === 'text')
    .filter(({ text }) => text.startsWith(gathered(count) + AFTER_NAME));

const changeObjects = (pages: Pages, change: (object: AddedObject) => AddedObject | undefined) =>
  changePages(pages, ({ objects }) => {
    const now = objects.flatMap(object => change(object) ?? []);
    return (now.length < objects.length || now.some((object, at) => object !== objects[at])) && { objects: now };
  });

export function withoutFileLists(pages: Pages): Pages {
  const going = new Set<AddedObject>(
    listsOn(pages).flatMap(({ texts, count }) => [...texts.map(({ object }) => object), ...summariesOn(pages, count)]),
  );
  return changeObjects(pages, object => (going.has(object) ? undefined : object));
}

/**
 * The pages once the attachments have changed: covers that list them name those that are there now. One that the user has
 * written anew is his.
 */
export function withFilesListed(pages: Pages, before: readonly Attachment[], now: readonly Attachment[]): Pages {
  const changed = new Map<string, AddedText | undefined>();
  const known = new Set(before.map(({ id }) => id));
  let added = now.filter(({ id }) => !known.has(id));
  for (const { count, texts } of listsOn(pages)) {
    const isUnnamed = count > 0 && texts.every(({ entries }) => entries.length === 0);
    if (isUnnamed && count !== before.length) continue;
    const entries = entriesNow(texts, before, now);
    if (!entries) continue;
    entries.at(-1)?.push(...(isUnnamed ? now : added).map(({ name, size }) => entryOf(name, size)));
    added = [];

    const left = entries.flat().length;
    for (const object of summariesOn(pages, count)) {
      const text = gathered(left) + object.text.slice(object.text.indexOf(AFTER_NAME));
      if (text !== object.text) changed.set(object.id, fitText({ ...object, text }));
    }
    for (const [at, { heading, advice, object }] of texts.entries()) {
      const parts = { heading: heading?.replace(COUNT, `(${left})`), entries: entries[at] ?? [], advice };
      const text = fittingText(parts, object);
      if (text?.text !== object.text) changed.set(object.id, text);
    }
  }
  return changeObjects(pages, object => (changed.has(object.id) ? changed.get(object.id) : object));
}

/** What each text now has of the files that it had. Nothing when one is no file of the document. */
function entriesNow(texts: FoundList['texts'], before: readonly Attachment[], now: readonly Attachment[]) {
  // "a — b.txt" begins like "a".
  const left = before.toSorted((a, b) => b.name.length - a.name.length);
  const heirs = new Map(now.map(file => [file.id, file]));
  const lists: string[][] = [];
  for (const { entries } of texts) {
    const list: string[] = [];
    for (const entry of entries) {
      const at = left.findIndex(({ name }) => afterName(entry, name) !== undefined);
      const [file] = at < 0 ? [] : left.splice(at, 1);
      if (!file) return undefined;
      const heir = heirs.get(file.id);
      if (heir) list.push(entryOf(heir.name) + afterName(entry, file.name));
    }
    lists.push(list);
  }
  return lists;
}

/** As large as its page has room for. Of too many files on one page, only the number is told. */
function fittingText(parts: ListedFiles, place: AddedText): AddedText | undefined {
  if (!parts.heading && !parts.entries.length && !parts.advice) return undefined;
  for (const scale of SCALES) {
    const text = textOf(parts, place, scale);
    if (isRoomy(text)) return text;
  }
  const isAlone = parts.heading && parts.advice;
  return textOf(isAlone ? { ...parts, entries: [] } : parts, place, isAlone ? 1 : SCALES.at(-1));
}
