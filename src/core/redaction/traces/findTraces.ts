import { isOwnKey } from '../../metadata/infoKeys';
import { allWordsOfXmp } from '../../metadata/wordsOfXmp';
import { asText, entriesOf, infoOf } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import { decodeNameText } from '../../pdf/textString';
import { notedPictures } from '../../pictures/notedPictures';
import { typedForm } from '../../search/normalize';
import { attachedTexts } from './attachedTexts';
import { titlesApart } from './lettersApart';
import { isSmall, lostWords } from './lostWords';
import { mayTellInParts } from './mayTellInParts';
import { textsInObjects } from './textsInObjects';
import { textsOfPages } from './textsOfPages';
import { nothingSought, type Trace, type TraceKind, type TraceReport } from './trace';
import { createWordFinder } from './wordFinder';
import { BINARY } from './wordsOfFile';

const PROPERTIES: Readonly<Record<string, TraceKind>> = {
  Title: 'title',
  Subject: 'subject',
  Author: 'author',
  Keywords: 'keywords',
};

/** No part of an address or of a file's name. */
const WORD = /(?<![\p{L}\p{N}@._-])\p{L}[\p{L}\p{M}]*(?![\p{L}\p{N}@_-]|\.\p{L})/gu;

/** Of these words, those that are in the dictionary of some language. */
export type KnownWords = (words: readonly string[]) => Promise<ReadonlySet<string>>;

interface Said {
  text: string;
  kind: TraceKind;
  page?: number | undefined;
  /** Of an attached file, for what it says itself. */
  name?: string;
}

/** Looks for removed texts in all that a document says, and in its attached files as far as they can be read. */
export async function findTraces(
  doc: PDFDocument,
  removed: readonly string[],
  fileName: string,
  knownWords: KnownWords = async () => new Set(),
): Promise<TraceReport> {
  const lost = lostWords(removed);
  if (lost.length === 0) return nothingSought;

  const pages = textsOfPages(doc);
  const words = [...new Set(pages.flatMap(({ lines }) => lines.match(WORD) ?? []))];
  const used = new Set(words.map(word => typedForm(word)));
  const small = new Set(words.filter(isSmall).map(word => typedForm(word)));
  // Only a name needs its capital: any other word may begin a line.
  const telling = lost.filter(({ isCommon, text, form }) => !isCommon || !(isSmall(text) ? used : small).has(form));
  const said: Said[] = [
    { text: fileName, kind: 'fileName' },
    ...entriesOf(infoOf(doc)).map(([key, value]) => ({
      text: asText(doc.context.lookup(value)) ?? '',
      kind: PROPERTIES[key] ?? 'property',
    })),
    ...entriesOf(infoOf(doc)).flatMap(([key]) =>
      isOwnKey(key) ? [] : { text: decodeNameText(key), kind: 'property' as const },
    ),
    ...pages.map(({ text }, page) => ({ text, kind: 'page' as const, page })),
    ...textsInObjects(doc),
    ...notedPictures(doc).map(picture => ({ text: picture.words(), kind: 'photo' as const })),
  ];
  const attached = await attachedTexts(doc);
  said.push(...attached.said.map(file => ({ ...file, kind: 'attachment' as const })));
  const metadata = allWordsOfXmp(doc);
  const finder = createWordFinder(telling);
  const longer = new Set([...said.map(({ text }) => text), metadata].flatMap(finder.longer));
  // "Petit" is a name, and "petit" is none.
  const names = new Set(telling.flatMap(({ text, form }) => (isSmall(text) ? [] : form)));
  const likeNames = words.filter(word => isSmall(word) && names.has(typedForm(word)));
  const asked = [...longer, ...likeNames];
  const known = asked.length ? await knownWords(asked) : new Set<string>();
  const ordinary = new Set(likeNames.filter(word => known.has(word)));
  const find = (text: string) => finder.find(text, known);
  function findOnPage(text: string) {
    const found = find(text);
    if (!ordinary.size || !found.size) return found;
    const others = find(text.replace(WORD, word => (ordinary.has(word) ? '' : word)));
    return [...found].filter(word => word.isNumber || others.has(word));
  }

  const traces = new Map<string, Trace>();
  function look(said: string, kind: TraceKind, page?: number, name = said) {
    for (const { text: word, isMeant } of kind === 'page' ? findOnPage(said) : find(said)) {
      const text =
        ['page', 'metadata', 'photo', 'script', 'other'].includes(kind) || BINARY.test(name) ? undefined : name;
      const key = `${kind}\n${word}\n${text}`;
      const trace = traces.get(key) ?? { word, isMeant, kind, ...(text && { text }), pages: [] };
      traces.set(key, trace);
      if (page !== undefined && !trace.pages.includes(page)) trace.pages = [...trace.pages, page].sort((a, b) => a - b);
    }
  }
  const others = new Set<string>();
  for (const { text, kind, page, name } of said) {
    if (kind === 'other') for (const word of find(text)) others.add(word.text);
    else look(text, kind, page, name);
  }
  // Metadata repeat the properties, and change with them: only what they say besides is a place of its own.
  const properties = entriesOf(infoOf(doc)).flatMap(([, value]) => asText(doc.context.lookup(value)) || []);
  const isRepeated = (value: string) => properties.some(property => property.includes(value.trim()));
  const besides = metadata.split(/[>"]/).filter(value => !isRepeated(value));
  for (const { text } of find(besides.join('\n'))) look(text, 'metadata');
  // All else mostly repeats what pages say.
  const named = new Set(Array.from(traces.values(), ({ word }) => word));
  for (const text of others) if (!named.has(text)) look(text, 'other');

  const hasAttachments = attached.areUnread;
  const unreadPages = pages.flatMap(({ isUnread }, index) => (isUnread ? index : []));
  // Nobody can tell where the words of a title end whose letters stand apart.
  const isSure = telling.length === lost.length && !ordinary.size && !removed.some(text => titlesApart(text).length);
  const isClean =
    traces.size === 0 &&
    isSure &&
    !hasAttachments &&
    unreadPages.length === 0 &&
    !pages.some(({ text }) => mayTellInParts(text, telling));
  return { traces: [...traces.values()], isClean, unreadPages, hasAttachments };
}
