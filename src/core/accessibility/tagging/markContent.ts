import { joinBytes } from '../../../shared/joinBytes';
import { isLayerStream } from '../../content/pageContent';
import { areaOf, type Rect } from '../../geometry/geometry';
import { asDict, asStream, entryAt, inheritedAt, itemsAt, setEntry } from '../../pdf/objects';
import { visibleBox } from '../../pdf/pageBoxes';
import type { PDFDocument, PDFObject, PDFPage, PDFRef, PDFStream } from '../../pdf/pdflib';
import { packedAnew } from '../../pdf/streams/packedAnew';
import { streamBytes } from '../../pdf/streams/streamBytes';
import { keepDrawn } from '../../redaction/ownLayer';
import { TAGS_LEFT_KEY, TOC_KEY } from '../../structure/ownKeys';
import { pageMcids } from '../../structure/tagChanges';
import { sortZones } from '../zones/readingZones';
import type { AutoTagOptions } from './autoTag';
import { DrawnShapes } from './drawnShapes';
import { DECORATIVE, type DrawnPicture, followPictures, picturesIn } from './figures';
import type { FoundDrawing } from './findDrawings';
import { type FormFacts, formFacts } from './formFacts';
import { layoutOf } from './layoutOf';
import type { MarkedDocument, MarkedPage } from './markedItem';
import { PageMarker } from './markSheet';
import { paragraphsOf } from './paragraphs';
import { ContentReader, type ReadContent } from './readContent';
import { linesOfPage, outsideZones, type PageLines, runningTexts } from './runningHeads';
import type { ShownText } from './shownText';

/** So many pages on, the next left or right one has the same header. */
const HEADS_NEAR = 2;

/** As many streams are packed at a time: the browser has threads for that. */
const PACKED_AT_ONCE = 64;

/**
 * Writes the content of all pages anew, in pieces that a structure can lead to; or, with `added`, just what the editor has
 * added to these: all of a page that it has made of another one's text.
 */
export async function markContent(
  doc: PDFDocument,
  { zones, layout, altTexts, described, misjudged }: AutoTagOptions,
  added?: readonly PDFPage[],
): Promise<MarkedDocument> {
  const { context } = doc;
  const all = added ?? doc.getPages();
  const facts = formFacts(all);
  const forms: PDFRef[] = [];
  const packing: Promise<void>[] = [];

  async function write(ref: PDFRef, before: PDFStream, data: Uint8Array<ArrayBuffer>) {
    packing.push(
      packedAnew(before, data).then(stream => {
        keepDrawn(stream, before);
        context.assign(ref, stream);
      }),
    );
    if (packing.length >= PACKED_AT_ONCE) await packing.shift();
  }

  function readPage(page: PDFPage, index: number) {
    const own = zones?.get(index) ?? [];
    const sections = sectionsOf(page);
    const isWhole = !added || !!entryAt(page.node, TAGS_LEFT_KEY);
    const chosen = isWhole ? sections : sections.filter(isOfEditor);
    const shapes = layout && own.length === 0 ? shapesOf(page) : undefined;
    const sheets = readSections(page, chosen, facts, shapes, misjudged?.get(index));
    const texts = sheets?.flatMap(textsOf) ?? [];
    const lines = shapes && !added ? linesOfPage(index + 1, texts, visibleBox(page)) : undefined;
    return { own, sections, isWhole, chosen, shapes, sheets, texts, lines };
  }

  /** Pages around the one that is being marked: a header is known by those that have it too. */
  const read = new Map<number, ReturnType<typeof readPage>>();
  const around = new Map<number, PageLines>();
  function readAround(index: number) {
    for (let at = index; at <= index + HEADS_NEAR; at++) {
      const page = all[at];
      if (!page || read.has(at)) continue;
      const found = readPage(page, at);
      read.set(at, found);
      if (found.lines) around.set(at, found.lines);
    }
    around.delete(index - HEADS_NEAR - 1);
  }

  async function markPage(page: PDFPage, index: number): Promise<MarkedPage> {
    readAround(index);
    const { own, sections, isWhole, chosen, shapes, sheets, texts, lines } = read.get(index) as ReturnType<
      typeof readPage
    >;
    read.delete(index);
    // What can't be decoded stays as it is, and is not read aloud.
    const empty = { page, zones: own, items: [], altTexts: [], decorative: [] };
    if (!sheets) return { ...empty, isUnreadable: true };
    if (added && sheets.every(isSilent)) return empty;
    const near = Array.from(around.values()).filter(other => other !== lines);
    const blocks = paragraphsOf(texts);
    const found = shapes && layoutOf(texts, blocks, shapes, visibleBox(page));
    const running = outsideZones(lines ? runningTexts(lines, near) : new Set(), texts, found?.zones ?? []);
    const [written, before] = [altTexts?.get(index) ?? [], described?.get(index)];
    const pictures = sheets.flatMap(picturesIn);
    const drawings = found?.drawings ?? [];
    const said = before ? followPictures(written, before, [...pictures, ...drawings.map(drawnAs)]) : written;
    const figures = drawings.map(({ zone }, rank) => ({ ...zone, figure: pictures.length + rank }));
    const isDecorative = ({ figure }: { figure: number }) => said[figure] === DECORATIVE;
    const pageZones = found
      ? sortZones([
          ...found.zones,
          ...figures.map(zone => (isDecorative(zone) ? { ...zone, type: 'Artifact' as const } : zone)),
        ])
      : own;
    const marker = new PageMarker(
      { zones: pageZones, blocks, labels: found?.labels ?? new Set(), running, altTexts: said },
      isWhole ? 0 : Math.max(-1, ...pageMcids(page)) + 1,
    );

    const contents: PDFObject[] = [];
    for (const section of sections) {
      const { entries, streams } = section;
      const sheet = sheets[chosen.indexOf(section)];
      const data = sheet && marker.mark(sheet);
      if (!data) contents.push(...entries);
      else {
        const ref = context.nextRef();
        contents.push(ref);
        await write(ref, streams[0] as PDFStream, data);
      }
    }
    setEntry(page.node, 'Contents', contents);
    for (const { ref, stream, data } of marker.forms) {
      forms.push(ref);
      await write(ref, stream, data);
    }
    const { items } = marker;
    const decorative = [
      ...marker.decorative,
      ...figures.filter(isDecorative).map(({ figure, rect }) => ({ figure, bbox: rect, alt: DECORATIVE })),
    ];
    const isContents = !!found && !!entryAt(page.node, TOC_KEY);
    return { page, zones: pageZones, items, altTexts: said, decorative, ...(isContents && { isContents }) };
  }

  const pages: MarkedPage[] = [];
  for (const [index, page] of all.entries()) pages.push(await markPage(page, index));
  await Promise.all(packing);
  return { pages, forms };
}

/** The pictures that a page draws now, by the ranks that figures have; its drawings too where the layout is looked at. */
export function picturesOf(page: PDFPage, layout: boolean, misjudged?: readonly Rect[]): readonly DrawnPicture[] {
  const shapes = layout ? shapesOf(page) : undefined;
  const sheets = readSections(page, sectionsOf(page), formFacts([page]), shapes, misjudged) ?? [];
  const texts = shapes ? sheets.flatMap(textsOf) : [];
  const drawings = shapes ? layoutOf(texts, paragraphsOf(texts), shapes, visibleBox(page)).drawings : [];
  return [...sheets.flatMap(picturesIn), ...drawings.map(drawnAs)];
}

const shapesOf = (page: PDFPage) => new DrawnShapes(areaOf(visibleBox(page)));

/** By its labels. */
const drawnAs = ({ texts }: FoundDrawing): DrawnPicture => [
  texts.flatMap(({ pieces = [] }) => pieces.map(({ text }) => text)).join(''),
];

function readSections(
  page: PDFPage,
  sections: readonly Section[],
  facts: FormFacts,
  shapes: DrawnShapes | undefined,
  misjudged: readonly Rect[] = [],
) {
  const reader = new ContentReader(asDict(inheritedAt(page.node, 'Resources')), facts, shapes, misjudged);
  try {
    return sections.map(({ streams }) => reader.read(contentOf(streams)));
  } catch {
    return undefined;
  }
}

/** Content streams that follow each other: those of the page together, each of the editor's own by itself. */
interface Section {
  entries: PDFObject[];
  streams: PDFStream[];
}

const isOfEditor = ({ streams }: Section) => streams.some(isLayerStream);

function sectionsOf({ node }: PDFPage): Section[] {
  const sections: Section[] = [];
  for (const entry of itemsAt(node, 'Contents')) {
    const stream = asStream(node.context.lookup(entry));
    if (!stream) continue;
    const before = sections.at(-1);
    if (before && !isOfEditor(before) && !isLayerStream(stream)) {
      before.entries.push(entry);
      before.streams.push(stream);
    } else sections.push({ entries: [entry], streams: [stream] });
  }
  return sections;
}

const LINE_FEED = Uint8Array.of(10);

/** A stream may end in the middle of an operation, but not of a word. */
const contentOf = (streams: readonly PDFStream[]) =>
  joinBytes(streams.flatMap((stream, rank) => [...(rank ? [LINE_FEED] : []), streamBytes(stream)]));

/** A header or a watermark. */
const isSilent = ({ parts }: ReadContent): boolean =>
  parts.every(part => part.kind === 'decor' || (part.kind === 'inner' && isSilent(part.sheet)));

/** The texts that a content draws, with those of its forms, where they are drawn. */
const textsOf = ({ parts }: ReadContent): ShownText[] =>
  parts.flatMap(part => (part.kind === 'text' ? part.texts : part.kind === 'inner' ? textsOf(part.sheet) : []));
