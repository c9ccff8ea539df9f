import { strokeColor } from '../../comments/file/contentPaths';
import { drawSegments } from '../../comments/file/drawText';
import type { RichLine } from '../../comments/text/richLayout';
import { boxPath, fillColor, operator, place } from '../../content/writeContent';
import { newDocument } from '../../creation/newDocument';
import type { Rgb } from '../../geometry/color';
import { fitInto, type Rect } from '../../geometry/geometry';
import { PAGE_FORMAT_SIZES } from '../../geometry/pageFormats';
import { coreLocale, t } from '../../i18n';
import { setEntries, setList } from '../../pdf/objects';
import type { PDFPage, PDFRef } from '../../pdf/pdflib';
import { contentStream } from '../../pdf/streams/deflate';
import { textString } from '../../pdf/textString';
import { embedPicture } from '../../pictures/embedPicture';
import { type Protection, saveProtected } from '../../protection/saveProtected';
import { fontsIn } from '../../systemFonts/drawPiece';
import { createFontsFor } from '../../systemFonts/fontsFor';
import { foreignLetters } from '../../systemFonts/foreignLetters';
import { letterFonts } from '../../systemFonts/systemFonts';
import { drawMark, MARK_OPACITIES } from './drawMark';
import { fitText } from './fitText';
import { BLACK, type ComparisonReport, type PagePicture, type ReportLine, type ReportPane } from './report';

const [HEIGHT, WIDTH] = PAGE_FORMAT_SIZES.A4;
const MARGIN = 24;
const LOWEST_LINE = 40;
const FOOTER = 18;
const PANE = { width: (WIDTH - 3 * MARGIN) / 2, height: HEIGHT - 92 };
const PANE_LEFT = [MARGIN, 2 * MARGIN + PANE.width] as const;
const SAMPLE_WIDTH = 54;

interface Text {
  line: RichLine;
  x: number;
  y: number;
  color: Rgb;
}

interface Drawn {
  texts: Text[];
  operators: string[];
  pictures: { picture: PagePicture; rect: Rect }[];
  links: { rect: Rect; sheet: number }[];
}

const emptyPage = (): Drawn => ({ texts: [], operators: [], pictures: [], links: [] });

/** Landscape pages of A4. Letters that no standard font has come from those of the workstation. */
export async function writeReport(
  { title, lines, sheets }: ComparisonReport,
  protection?: Protection,
): Promise<Uint8Array> {
  const summary = layoutLines(lines);
  const pages = [...summary, ...sheets.map(({ heading, panes }) => layoutSheet(heading, panes))];
  for (const [index, { texts }] of pages.entries()) {
    const line = fitText(t('{x} sur {length}', { x: index + 1, length: pages.length }), { size: 8 }, WIDTH);
    texts.push({ line, x: WIDTH - MARGIN - line.width, y: FOOTER - 6, color: [0.4, 0.4, 0.4] });
  }

  const out = await newDocument(title);
  const { context } = out;
  setEntries(out.catalog, {
    Lang: textString(coreLocale()),
    ViewerPreferences: { DisplayDocTitle: true },
  });
  const segments = pages.flatMap(({ texts }) => texts.flatMap(({ line }) => line.segments));
  const fontsFor = await createFontsFor(out, await letterFonts(foreignLetters(segments)));
  const Font = context.register(context.obj({}));
  const fonts = fontsIn(context.obj({ Font }), fontsFor);
  const ExtGState = context.register(context.obj(MARK_OPACITIES));

  const written: PDFPage[] = [];
  for (const { texts, operators, pictures } of pages) {
    const XObject: Record<string, PDFRef> = {};
    const content: string[] = [];
    for (const [index, { picture, rect }] of pictures.entries()) {
      XObject[`P${index}`] = await embedPicture(context, picture.jpeg);
      const [x1, y1, x2, y2] = rect;
      content.push(`q ${place([x2 - x1, 0, 0, y2 - y1, x1, y1])} /P${index} Do Q`);
    }
    content.push(...operators);
    for (const { line, x, y, color } of texts)
      content.push(fillColor(color), ...drawSegments(line.segments, [x, y], fonts));
    const page = out.addPage([WIDTH, HEIGHT]);
    setEntries(page.node, {
      Contents: context.register(await contentStream(context, content)),
      Resources: { Font, ExtGState, XObject },
    });
    written.push(page);
  }
  for (const [index, { links }] of pages.entries()) {
    const annotations = links.map(({ rect, sheet }) => {
      const target = written[summary.length + sheet] as PDFPage;
      const link = { Type: 'Annot', Subtype: 'Link', Rect: rect, Border: [0, 0, 0], Dest: [target.ref, 'Fit'] };
      return context.register(context.obj(link));
    });
    setList((written[index] as PDFPage).node, 'Annots', annotations);
  }
  return saveProtected(out, protection);
}

/** On as many pages as they need. */
function layoutLines(lines: readonly ReportLine[]): Drawn[] {
  let page = emptyPage();
  const pages = [page];
  let y = HEIGHT - 38;
  for (const { text, sample, gap = 0, color = BLACK, sheet, ...look } of lines) {
    if (y < LOWEST_LINE) {
      page = emptyPage();
      pages.push(page);
      y = HEIGHT - 38;
    }
    const x = MARGIN + (sample ? SAMPLE_WIDTH : 0);
    const line = fitText(text, look, WIDTH - MARGIN - x);
    page.texts.push({ line, x, y, color });
    if (sample) {
      const word = fitText(t('Texte'), look, SAMPLE_WIDTH);
      page.texts.push({ line: word, x: MARGIN + 4, y, color });
      page.operators.push(drawMark(sample, [MARGIN + 3, y - 2, MARGIN + 6 + word.width, y + 8]));
    }
    if (sheet !== undefined) page.links.push({ rect: [x, y - 3, x + line.width, y + look.size], sheet });
    y -= look.size + 6 + gap;
  }
  return pages;
}

function layoutSheet(heading: string, panes: readonly ReportPane[]): Drawn {
  const page = emptyPage();
  const write = (
    text: ReportPane['caption'] | string,
    x: number,
    y: number,
    width: number,
    size: number,
    bold?: boolean,
  ) => page.texts.push({ line: fitText(text, { size, bold }, width), x, y, color: BLACK });
  write(heading, MARGIN, HEIGHT - 34, WIDTH - 2 * MARGIN, 12, true);
  for (const [side, { caption, picture, marks }] of panes.entries()) {
    const left = PANE_LEFT[side] as number;
    write(caption, left, HEIGHT - 54, PANE.width, 9);
    if (!picture) {
      const frame = boxPath([left, MARGIN, left + PANE.width, MARGIN + PANE.height]);
      page.operators.push(`q ${strokeColor([0.7, 0.7, 0.7])} 0.75 w [4 3] 0 d ${frame} S Q`);
      write(t('(pas de page)'), left + 12, MARGIN + PANE.height / 2, PANE.width, 11);
      continue;
    }
    const { width, height } = fitInto(picture.width, picture.height, PANE.width, PANE.height);
    const scale = width / picture.width;
    const [x, top] = [left + (PANE.width - width) / 2, MARGIN + PANE.height];
    const rect: Rect = [x, top - height, x + width, top];
    page.pictures.push({ picture, rect });
    page.operators.push(
      `q ${strokeColor([0.75, 0.75, 0.75])} ${operator('w', 0.5)} ${boxPath(rect)} S`,
      ...marks.map(({ rect: [x1, y1, x2, y2], ...mark }) =>
        drawMark(mark, [x + x1 * scale, top - y2 * scale, x + x2 * scale, top - y1 * scale]),
      ),
      'Q',
    );
  }
  return page;
}
