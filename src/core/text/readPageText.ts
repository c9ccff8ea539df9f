import { type KeepStream, pageContentBytes } from '../content/pageContent';
import { parseContent } from '../content/parseContent';
import type { Rect } from '../geometry/geometry';
import { asDict, dictAt, inheritedAt } from '../pdf/objects';
import type { PDFDict, PDFPage, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { isVisible } from './fragmentStyle';
import { findSpacing } from './glyphs/findSpacing';
import { foldShadows } from './glyphs/foldShadows';
import { nearZones } from './glyphs/nearZones';
import { listOfRecords } from './glyphs/showText';
import { INITIAL_STATE, startWalk } from './glyphs/walk';
import { walkPage } from './glyphs/walkPage';
import type { ContentText, Doubt, PageText } from './pageText';

/**
 * The text of a page and of the forms that it draws; `keep` chooses among its content streams. Throws when one of these
 * can't be decoded, since a page written again from the result would lose it.
 *
 * Read a page before anything is added to it: with the first font or image the library puts streams of its own in
 * front of the content, and the keys of all fragments change.
 */
export const readPageText = (page: PDFPage, keep?: KeepStream): PageText =>
  readContent(pageContentBytes(page, keep), resourcesOf(page), new Set());

/**
 * For those who only read, such as search and export: a stream that can't be decoded is left out, and is a doubt. With
 * `zones`, only the letters near them are kept.
 */
export function salvagePageText(page: PDFPage, keep?: KeepStream, zones?: readonly Rect[]): PageText {
  const doubts = new Set<Doubt>();
  const data = pageContentBytes(page, keep, () => doubts.add('stream'));
  return readContent(data, resourcesOf(page), doubts, zones);
}

/** For who compares or finds texts as any other reader shows them: those that the editor has added belong to them. */
export function salvageWholeText(page: PDFPage): PageText {
  const doubts = new Set<Doubt>();
  const data = pageContentBytes(page, undefined, () => doubts.add('stream'));
  return readContent(data, resourcesOf(page), doubts, undefined, true);
}

/** Only the codes in use, by their fonts: those of all that the page draws, also of what the editor has added. */
export function salvageCodes(page: PDFPage): Pick<PageText, 'used' | 'doubts'> {
  const doubts = new Set<Doubt>();
  const data = pageContentBytes(page, undefined, () => doubts.add('stream'));
  return readContent(data, resourcesOf(page), doubts, [], true);
}

/** What a form draws, such as the look of an annotation. One without resources takes those of its page. */
export function salvageFormText(form: PDFStream, ofPage: PDFDict | undefined): PageText {
  const data = readableBytes(form);
  const doubts = new Set<Doubt>(data ? [] : ['stream']);
  return readContent(data ?? new Uint8Array(), dictAt(form.dict, 'Resources') ?? ofPage, doubts);
}

const resourcesOf = (page: PDFPage) => asDict(inheritedAt(page.node, 'Resources'));

function readContent(
  data: Uint8Array,
  resources: PDFDict | undefined,
  doubts: Set<Doubt>,
  zones?: readonly Rect[],
  hasAdded?: boolean,
): PageText {
  const ops = parseContent(data, () => doubts.add('syntax'));
  const content: ContentText = { id: '', data, ops, opText: new Map(), path: [], resources };
  const text: PageText = {
    data,
    ops,
    opText: content.opText,
    runs: [],
    allRuns: listOfRecords(),
    depth: 0,
    used: new Map(),
    streams: new Map(),
    fontAliases: new Map(),
    unreadable: 0,
    near: zones && nearZones(zones),
    hasAdded,
    doubts,
  };

  const walk = startWalk(content, resources, { ...INITIAL_STATE });
  walkPage(text, walk);
  text.depth = walk.saved.length;
  findSpacing(text.allRuns);
  text.runs = foldShadows(text.allRuns.filter(run => isVisible(run.style)));
  return text;
}
