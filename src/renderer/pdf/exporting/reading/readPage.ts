import type { Rect } from '../../../../core/document/geometry';
import { docxForZones, zonesOnPage } from '../../../../core/exports/pages/docxForZones';
import type { DocxLine, DocxPage, TextLine } from '../../../../core/exports/pages/exportPage';
import { graphicRegions } from '../../../../core/exports/pages/graphicRegions';
import { pageLines, readableRuns } from '../../../../core/exports/pages/pageLines';
import { createTagReader } from '../../../../core/exports/pages/taggedContent';
import { textLines } from '../../../../core/exports/pages/textLines';
import { uprightPage } from '../../../../core/exports/pages/uprightPage';
import { webLinks } from '../../../../core/exports/pages/webLinks';
import { pageWords } from '../../../../core/exports/spreadsheet/pageWords';
import { linkWords } from '../../../../core/exports/spreadsheet/words';
import type { ColorMode } from '../../../../core/images/pixelColors';
import type { RecognitionZone } from '../../../../core/ocr/recognitionZones';
import { salvagePageText } from '../../../../core/text/readPageText';
import { loadOnce } from '../../workers/loadOnce';
import type { ExportSource } from '../exportSource';

// With the rendering engine, which the text alone doesn't need.
const loadMarks = loadOnce(() => import('./drawnMarks'));
const loadPictures = loadOnce(() => import('./cutPictures'));

export interface PageReading {
  /** Unless this is false, pictures come as PNG files. */
  images?: boolean;
  /** Of the pictures. */
  colors?: ColorMode;
  /** Drawings of paths, such as charts, become pictures too. */
  graphics?: boolean;
  /** Words with their places too, for tables. */
  words?: boolean;
  /** Whether to tell where the page lies in its own space. */
  origin?: boolean;
  /** For each page in turn, in its own space. */
  zones?: readonly (readonly RecognitionZone[])[];
}

/** Reads any page of an opened file. */
export function createPageReader({ doc, pdf }: Pick<ExportSource, 'doc' | 'pdf'>, reading: PageReading) {
  const tagReader = loadOnce(async () => createTagReader(await doc()));

  async function textOf(index: number) {
    const page = (await doc()).getPage(index);
    const runs = readableRuns(salvagePageText(page));
    return { page, runs, upright: uprightPage(page, runs) };
  }

  return {
    /** The text alone takes a small part of the time. Labels of lists stay in it. */
    async readLines(index: number): Promise<TextLine[]> {
      const { runs, upright } = await textOf(index);
      return textLines(pageLines(runs, upright));
    },

    /** Its words and no lines, pictures or fills. */
    async readWords(index: number): Promise<DocxPage> {
      const { page, runs, upright } = await textOf(index);
      const { width, height, matrix } = upright;
      const links = webLinks(page, upright);
      const words = linkWords(pageWords(runs, upright), links);
      const result = { width, height, matrix, lines: [], images: [], links, shades: [], rules: [], boxes: [], words };
      return docxForZones(result, zonesOnPage(reading.zones?.[index] ?? [], matrix));
    },

    async readPage(index: number): Promise<DocxPage> {
      const { page, runs, upright } = await textOf(index);
      const { width, height, matrix, view } = upright;
      const lines = pageLines(runs, upright, (await tagReader())(page));
      const { frames, paths, ...marks } = await (await loadMarks()).readMarks(
        await pdf(),
        index,
        upright,
        !!reading.graphics,
      );
      const zones = zonesOnPage(reading.zones?.[index] ?? [], matrix);
      const graphics = reading.graphics ? graphicRegions(paths, lines.flatMap(wordBoxes), upright) : undefined;
      const pictures = [
        ...frames.filter(frame => !graphics?.some(region => isWithin(frame, region))),
        ...(graphics ?? []),
        ...zones.flatMap(({ kind, rect }) => (kind === 'graphic' ? [rect] : [])),
      ];
      const cutPictures = reading.images !== false && pictures.length ? (await loadPictures()).cutPictures : undefined;
      const links = webLinks(page, upright);
      const result: DocxPage = {
        width,
        height,
        lines,
        ...marks,
        images: (await cutPictures?.(await pdf(), index, upright, pictures, reading.colors)) ?? [],
        links,
        ...(reading.words && { words: linkWords(pageWords(runs, upright), links) }),
        ...(graphics && { graphics }),
        ...((reading.origin || graphics) && { origin: [view[0], view[1]], matrix }),
      };
      return docxForZones(result, zones);
    },
  };
}

export type PageReader = ReturnType<typeof createPageReader>;

const wordBoxes = ({ y, size, segments }: DocxLine) =>
  segments.map(({ x, width }): Rect => [x, y - 0.25 * size, x + width, y + 0.8 * size]);

const isWithin = (rect: Rect, region: Rect) =>
  rect[0] >= region[0] - 1 && rect[1] >= region[1] - 1 && rect[2] <= region[2] + 1 && rect[3] <= region[3] + 1;
