import type { Rect } from '../../../../core/document/geometry';
import { docxForZones, zonesOnPage } from '../../../../core/exports/pages/docxForZones';
import type { DocxLine, DocxPage } from '../../../../core/exports/pages/exportPage';
import { graphicRegions } from '../../../../core/exports/pages/graphicRegions';
import { pageLines, readableRuns } from '../../../../core/exports/pages/pageLines';
import { createTagReader } from '../../../../core/exports/pages/taggedContent';
import { uprightPage } from '../../../../core/exports/pages/uprightPage';
import { webLinks } from '../../../../core/exports/pages/webLinks';
import { pageWords } from '../../../../core/exports/spreadsheet/pageWords';
import { linkWords } from '../../../../core/exports/spreadsheet/words';
import type { ColorMode } from '../../../../core/images/pixelColors';
import type { RecognitionZone } from '../../../../core/ocr/recognitionZones';
import { salvagePageText } from '../../../../core/text/readPageText';
import { enginePage } from '../../opening/engine';
import { AnnotationMode } from '../../opening/engineLibrary';
import { loadOnce } from '../../workers/loadOnce';
import type { ExportSource } from '../exportSource';
import { cutPictures } from './cutPictures';
import { drawnMarks } from './drawnMarks';

export interface PageReading {
  /** Nothing but lines, which takes a small part of the time. Labels of lists stay in them. */
  linesOnly?: boolean;
  /** Words as well, and no lines with `linesOnly`. */
  words?: boolean;
  /** Unless this is false, pictures come as PNG files. */
  images?: boolean;
  /** Of the pictures. */
  colors?: ColorMode;
  /** Drawings of paths, such as charts, become pictures too. */
  graphics?: boolean;
  /** Whether to tell where the page lies in its own space. */
  origin?: boolean;
  /** For each page in turn, in its own space. */
  zones?: readonly (readonly RecognitionZone[])[];
}

/** Reads any page of an opened file. */
export function createPageReader({ doc, pdf }: Pick<ExportSource, 'doc' | 'pdf'>, reading: PageReading) {
  const tagsOf = loadOnce(async () => createTagReader(await doc()));

  return async function readPage(index: number): Promise<DocxPage> {
    const page = (await doc()).getPage(index);
    const runs = readableRuns(salvagePageText(page));
    const upright = uprightPage(page, runs);
    const { width, height, matrix, view } = upright;
    const tags = reading.linesOnly ? undefined : (await tagsOf())(page);
    const lines = reading.words && reading.linesOnly ? [] : pageLines(runs, upright, tags);
    const result: DocxPage = {
      width,
      height,
      lines,
      images: [],
      links: [],
      shades: [],
      rules: [],
      boxes: [],
      ...(reading.words && { words: linkWords(pageWords(runs, upright), webLinks(page, upright)) }),
      ...((reading.origin || reading.graphics) && { origin: [view[0], view[1]], matrix }),
    };
    const zones = zonesOnPage(reading.zones?.[index] ?? [], matrix);
    if (reading.linesOnly) return docxForZones(result, zones);

    const engine = await enginePage(await pdf(), index);
    const operations = await engine.getOperatorList({ annotationMode: AnnotationMode.DISABLE });
    const { frames, paths, ...marks } = drawnMarks(operations, matrix, upright, !!reading.graphics);
    const graphics = reading.graphics ? graphicRegions(paths, lines.flatMap(wordBoxes), upright) : undefined;
    const pictures = [
      ...frames.filter(frame => !graphics?.some(region => isWithin(frame, region))),
      ...(graphics ?? []),
      ...zones.flatMap(({ kind, rect }) => (kind === 'graphic' ? [rect] : [])),
    ];
    const images =
      reading.images !== false && pictures.length
        ? await cutPictures(await pdf(), index, upright, pictures, reading.colors)
        : [];
    engine.cleanup();
    const links = webLinks(page, upright);
    return docxForZones({ ...result, ...marks, images, links, ...(graphics && { graphics }) }, zones);
  };
}

const wordBoxes = ({ y, size, segments }: DocxLine) =>
  segments.map(({ x, width }): Rect => [x, y - 0.25 * size, x + width, y + 0.8 * size]);

const isWithin = (rect: Rect, region: Rect) =>
  rect[0] >= region[0] - 1 && rect[1] >= region[1] - 1 && rect[2] <= region[2] + 1 && rect[3] <= region[3] + 1;
