// The list of the files on a cover. It is a text that the editor has added to the page, so that it can follow the files.
import { type AddedObject, type AddedText, newObjectId } from '../addedObjects/addedObject';
import { fitText } from '../addedObjects/fitText';
import { layoutTextObject, wrapText } from '../addedObjects/textLayout';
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
const AFTER_NAME = ' — ';
const COUNT = /\((\d+)\)$/;

const SIZE = 11;
/** Of the usual size: files that are added to a full page make its letters smaller. */
const SCALES = [1, 0.9, 0.8, 0.7, 0.6, 0.5, 0.4];
const STYLE: TextStyle = { family: 'helvetica', size: SIZE, bold: false, italic: false, color: DARK, lineHeight: 1.55 };

export const entryOf = (name: string, size?: number, mention = '') =>
  `${BULLET}${name}${size === undefined ? '' : `${AFTER_NAME}${sizeLabel(size)}`}${mention}`;

function textOf(
  { heading, entries, advice }: ListedFiles,
  place: Pick<AddedText, 'id' | 'rect' | 'rotation'>,
  scale = 1,
): AddedText {
  const style = { ...STYLE, size: SIZE * scale };
  const list = [...(heading ? [heading] : []), ...entries].join('\n');
  const text = advice ? `${list}\n\n${advice}` : list;
  const spans: TextSpan[] = [
    ...(heading ? [{ start: 0, end: heading.length, style: { size: 12 * scale, bold: true, color: NAVY } }] : []),
    ...(advice ? [{ start: list.length + 2, end: text.length, style: { size: 10 * scale, color: GREY } }] : []),
  ];
  const wrapped = wrapText(text, style, spans, WIDTH - 2 * MARGIN + 2 * FRAME_PADDING);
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
  const asOne = (part: string) => part.replaceAll('\n', ' ');
  const entries = list ? list.split(new RegExp(`\n(?=${BULLET})`)).map(asOne) : [];
  const heading = entries[0]?.startsWith(BULLET) ? undefined : entries.shift();
  const isList = after.length < 2 && (heading ? COUNT.test(heading) : entries.length + after.length > 0);
  return isList ? { heading, entries, advice: after[0] && asOne(after[0]) } : undefined;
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
    const whole = textOf(rest, place);
    if (isRoomy(whole)) return [...texts, whole];
    const { heading, entries, advice } = rest as ListedFiles;
    const count = Math.max(countAbove(whole), texts.length ? 1 : 0);
    texts.push(count ? textOf({ heading, entries: entries.slice(0, count) }, place) : undefined);
    rest = { heading: count ? undefined : heading, entries: entries.slice(count), advice };
  }
  return texts;
}

interface Found extends ListedFiles {
  object: AddedText;
}

/** The lists of covers, each with the texts that it has on its pages. */
function listsOn(pages: Pages): Found[][] {
  const bySource = new Map<string, Found[]>();
  for (const { sourceId, objects } of pages) {
    for (const object of objects) {
      const parts = object.kind === 'text' ? partsOf(object.text) : undefined;
      if (object.kind !== 'text' || !parts) continue;
      bySource.set(sourceId, [...(bySource.get(sourceId) ?? []), { ...parts, object }]);
    }
  }
  return [...bySource.values()].filter(texts => {
    const count = texts.reduce((sum, { entries }) => sum + entries.length, 0);
    return texts.at(-1)?.advice && Number(COUNT.exec(texts[0]?.heading ?? '')?.[1] ?? -1) === count;
  });
}

/** What covers say of how many files there are. */
const summariesOn = (pages: Pages, count: number) =>
  pages
    .flatMap(({ objects }) => objects)
    .filter(object => object.kind === 'text')
    .filter(({ text }) => text.startsWith(gathered(count) + AFTER_NAME));

/** The very same list when there are none. */
export function withoutFileLists(pages: Pages): Pages {
  const going = new Set<AddedObject>();
  for (const texts of listsOn(pages)) {
    const count = texts.reduce((sum, { entries }) => sum + entries.length, 0);
    for (const text of [...texts.map(({ object }) => object), ...summariesOn(pages, count)]) going.add(text);
  }
  return going.size ? changeObjects(pages, object => (going.has(object) ? undefined : object)) : pages;
}

const changeObjects = (pages: Pages, change: (object: AddedObject) => AddedObject | undefined) =>
  changePages(pages, ({ objects }) => {
    const now = objects.flatMap(object => change(object) ?? []);
    return (now.length < objects.length || now.some((object, at) => object !== objects[at])) && { objects: now };
  });

/**
 * The pages once the attachments have changed: covers that list them name those that are there now. One that the user has
 * written anew is his.
 */
export function withFilesListed(pages: Pages, before: readonly Attachment[], now: readonly Attachment[]): Pages {
  const changed = new Map<string, AddedText | undefined>();
  let added = now.filter(({ id }) => !before.some(file => file.id === id));
  for (const texts of listsOn(pages)) {
    const left = before.toSorted((a, b) => b.name.length - a.name.length);
    const renewed = texts.map(({ entries }) =>
      entries.map(entry => {
        const names = ({ name }: Attachment) => entry === entryOf(name) || entry.startsWith(entryOf(name) + AFTER_NAME);
        const at = left.findIndex(names);
        const [file] = at < 0 ? [] : left.splice(at, 1);
        const heir = now.find(({ id }) => id === file?.id);
        return { isKnown: !!file, entry: heir && file && entryOf(heir.name) + entry.slice(entryOf(file.name).length) };
      }),
    );
    if (renewed.flat().some(({ isKnown }) => !isKnown)) continue;
    const lists = renewed.map(list => list.flatMap(({ entry }) => entry ?? []));
    lists.at(-1)?.push(...added.map(({ name, size }) => entryOf(name, size)));
    added = [];
    const count = lists.flat().length;
    for (const object of summariesOn(pages, renewed.flat().length)) {
      const text = gathered(count) + object.text.slice(object.text.indexOf(AFTER_NAME));
      if (text !== object.text) changed.set(object.id, fitText({ ...object, text }));
    }
    for (const [at, { heading, advice, object }] of texts.entries()) {
      const parts = { heading: heading?.replace(COUNT, `(${count})`), entries: lists[at] ?? [], advice };
      const sizes = SCALES.map(scale => () => textOf(parts, object, scale));
      const isEmpty = !parts.heading && !parts.entries.length && !advice;
      const text = isEmpty ? undefined : firstRoomy(sizes);
      if (text?.text !== object.text) changed.set(object.id, text);
    }
  }
  if (changed.size === 0) return pages;
  return changeObjects(pages, object => (changed.has(object.id) ? changed.get(object.id) : object));
}

function firstRoomy(texts: readonly (() => AddedText)[]) {
  let text: AddedText | undefined;
  for (const make of texts) {
    text = make();
    if (isRoomy(text)) break;
  }
  return text;
}
