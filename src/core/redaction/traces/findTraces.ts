import { type ContentOp, isDict, isString } from '../../content/operands';
import { paintsImage } from '../../content/paints';
import { unitBox } from '../../content/spaces';
import { isInRect, type Rect, shareInside } from '../../geometry/geometry';
import { isOwnKey } from '../../metadata/infoKeys';
import { allWordsOfXmp } from '../../metadata/wordsOfXmp';
import { asText, entriesOf, infoOf } from '../../pdf/objects';
import { visibleBox } from '../../pdf/pageBoxes';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import { decodeNameText, decodeTextString } from '../../pdf/textString';
import { typedForm } from '../../search/normalize';
import { followPaints } from '../../text/followPaints';
import type { PageText } from '../../text/pageText';
import { linesOfText } from '../../text/plainText';
import { salvageWholeText } from '../../text/readPageText';
import { MOST_ON_A_SCAN, withinEdges } from '../../text/scans/textOnScan';
import { unreadableWords } from '../../text/unreadableWords';
import { attachedTexts } from './attachedTexts';
import { isSmall, lostWords } from './lostWords';
import { textsInObjects } from './textsInObjects';
import { nothingSought, type Trace, type TraceKind, type TraceReport } from './trace';
import { createWordFinder } from './wordFinder';

const PROPERTIES: Readonly<Record<string, TraceKind>> = {
  Title: 'title',
  Subject: 'subject',
  Author: 'author',
  Keywords: 'keywords',
};

/** Copied text may keep a hyphen from where its line ended. */
const HYPHENED = /\p{L}+[-‐]\p{Ll}+/gu;

/** Before a footer, or behind a header, in lines. */
const AT_EDGE = 4;

const CURVES = new Set(['c', 'v', 'y']);

/** No part of an address or of a file's name. */
const WORD = /(?<![\p{L}\p{N}@._-])\p{L}[\p{L}\p{M}]*(?![\p{L}\p{N}@_-]|\.\p{L})/gu;

/** Such as a signature, in which the names of its signer stand. */
const BINARY = /[^\P{Cc}\s]/u;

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

  const pages = doc.getPages().map(page => {
    const text = salvageWholeText(page);
    const lines = linesOfText(text).join('\n');
    return { lines, spoken: spokenTexts(text), isUnread: isUnread(page, text, lines) };
  });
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
    ...pages.map(({ lines, spoken }, page) => ({
      // A word that is broken at the end of a line or page is one, also where a hyphen has stayed in it.
      text: [
        lines.replace(/(\p{L})-\n(?=\p{Ll})/gu, '$1'),
        ...(lines.match(HYPHENED) ?? []).map(word => word.replace(/[-‐]/, '')),
        ...overBreak(lines, pages[page + 1]?.lines),
        spoken,
      ].join('\n'),
      kind: 'page' as const,
      page,
    })),
    ...textsInObjects(doc),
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
      const text = ['page', 'metadata', 'script', 'other'].includes(kind) || BINARY.test(name) ? undefined : name;
      const key = `${kind}\n${word}\n${text}`;
      const trace = traces.get(key) ?? { word, isMeant, kind, ...(text && { text }), pages: [] };
      traces.set(key, trace);
      if (page !== undefined && trace.pages.at(-1) !== page) trace.pages.push(page);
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
  const isSure = telling.length === lost.length && !ordinary.size;
  const isClean = traces.size === 0 && isSure && !hasAttachments && unreadPages.length === 0;
  return { traces: [...traces.values()], isClean, unreadPages, hasAttachments };
}

/** The words that begin at the end of a page and may go on at the top of the next, below its header. */
function overBreak(lines: string, next = ''): string[] {
  const begun = lines
    .split('\n')
    .slice(-AT_EDGE)
    .flatMap(line => /\p{L}+(?=[-‐\u00ad]\s*$)/u.exec(line)?.[0] ?? []);
  const ends = next
    .split('\n')
    .slice(0, AT_EDGE)
    .flatMap(line => /^\s*(\p{Ll}+)/u.exec(line)?.[1] ?? []);
  return begun.flatMap(start => ends.map(end => start + end));
}

/** Whether a page may say more than we can read: a scan, letters that were made into drawings, a font without their meaning. */
function isUnread(page: PDFPage, text: PageText, lines: string) {
  const { length } = lines.replace(/\s/g, '');
  const drawsCurves = () => Array.from(text.streams.values()).some(({ ops }) => ops.some(({ op }) => CURVES.has(op)));
  return (
    text.doubts.size > 0 ||
    unreadableWords(page, text).length > 0 ||
    (length <= MOST_ON_A_SCAN && picturesOn(text).length > 0) ||
    (!length && drawsCurves()) ||
    isNumberedScan(page, text)
  );
}

/** Around the pictures of a page, whole: where they were cropped, the rest is still in the file, with what it says. */
function picturesOn(text: PageText): Rect[] {
  const boxes: Rect[] = [];
  followPaints(text, ({ ops, resources }, op, { space }) => {
    if (paintsImage(ops[op] as ContentOp, resources)) boxes.push(unitBox(space));
  });
  return boxes;
}

/** Whether a page is a scan on which nothing can be read but its header and its number. */
function isNumberedScan(page: PDFPage, text: PageText) {
  const sheet = visibleBox(page);
  const inside = withinEdges(sheet);
  let letters = 0;
  for (const { glyphs } of text.runs)
    for (const { text, place } of glyphs)
      if (text.trim() && isInRect(place, inside) && ++letters > MOST_ON_A_SCAN) return false;
  return picturesOn(text).reduce((share, box) => share + shareInside(sheet, box), 0) > 0.5;
}

/**
 * What the content of a page says besides showing it: in marks, for those who copy the page or have it read aloud, and in
 * remarks of the program that has written it.
 */
function spokenTexts({ streams }: PageText) {
  const texts: string[] = [];
  for (const { data, ops } of streams.values()) {
    for (const { op, args } of ops)
      if ((op === 'BDC' || op === 'DP') && isDict(args[1]))
        for (const value of args[1].v.values()) if (isString(value)) texts.push(decodeTextString(value.v));
    for (const [index, { end }] of [{ end: 0 }, ...ops].entries()) {
      const between = data.subarray(end, ops[index]?.start);
      if (between.includes(PERCENT)) texts.push(decodeNameText(latin1(between)));
    }
  }
  return texts.join('\n');
}

/** Begins a remark. */
const PERCENT = 0x25;
