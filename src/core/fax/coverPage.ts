import { pathOf, strokeColor } from '../comments/file/contentPaths';
import { drawSegments } from '../comments/file/drawText';
import { operator } from '../content/writeContent';
import { newDocument } from '../creation/newDocument';
import { PAGE_FORMAT_SIZES } from '../geometry/pageFormats';
import { coreLocale, t } from '../i18n';
import { setEntries } from '../pdf/objects';
import { savePdf } from '../pdf/savePdf';
import { contentStream } from '../pdf/streams/deflate';
import { breakLines } from '../pdfFonts/breakLines';
import { drawnText, fontPieces, pieceWidth } from '../pdfFonts/fontPieces';
import { standardFont } from '../pdfFonts/standardFonts';
import { fontsIn } from '../systemFonts/drawPiece';
import { createFontsFor } from '../systemFonts/fontsFor';
import { foreignLetters } from '../systemFonts/foreignLetters';
import { letterFonts } from '../systemFonts/systemFonts';
import type { FaxRecipient } from './faxAddress';

export interface CoverPageInfo {
  to: readonly FaxRecipient[];
  from: string;
  /** This and the following may be empty. */
  fromNumber: string;
  subject: string;
  message: string;
  /** Of the document. */
  pages: number;
  date: Date;
}

// In points, upwards from the lower left corner.
const [WIDTH, HEIGHT] = PAGE_FORMAT_SIZES.A4;
const [LEFT, RIGHT, VALUES] = [56, WIDTH - 56, 166];
const [TOP, BOTTOM] = [HEIGHT - 80, 60];

const fontOf = (bold: boolean) => ({ family: 'helvetica', bold, italic: false }) as const;

interface Line {
  text: string;
  x: number;
  size: number;
  bold: boolean;
}

/** The page before a fax, or several where the message is long. `missingLetters` are those that no font has. */
export async function coverPage(info: CoverPageInfo): Promise<{ bytes: Uint8Array; missingLetters: string[] }> {
  const out = await newDocument(t('TÉLÉCOPIE'));
  const rows = rowsOf(info);
  const texts = [
    ...[t('TÉLÉCOPIE'), ...rows.map(([label]) => label)].map(text => ({ text, font: fontOf(true) })),
    ...[...rows.map(([, value]) => value), info.message].map(text => ({ text, font: fontOf(false) })),
  ];
  const missing = new Set<string>();
  const installed = await letterFonts(foreignLetters(texts));
  const resources = out.context.obj({});
  const fonts = fontsIn(resources, await createFontsFor(out, installed, letter => missing.add(letter)));

  const pages: string[][] = [[]];
  let y = TOP;
  const draw = (...operators: string[]) => pages.at(-1)?.push(...operators);
  function makeRoom() {
    if (y >= BOTTOM) return;
    pages.push([]);
    y = TOP;
  }
  function drawLine({ text, x, size, bold }: Line) {
    const font = fontOf(bold);
    const segments = fontPieces(text).map(piece => ({
      ...piece,
      font,
      size,
      width: pieceWidth(piece, standardFont(font), size),
    }));
    draw(...drawSegments(segments, [x, y], fonts));
  }
  function drawLines(text: string, { x, size, pitch }: { x: number; size: number; pitch: number }) {
    const font = standardFont(fontOf(false));
    const widthOf = (part: string) => fontPieces(part).reduce((sum, piece) => sum + pieceWidth(piece, font, size), 0);
    for (const line of breakLines(drawnText(text.replace(/\r\n?/g, '\n')), RIGHT - x, widthOf)) {
      makeRoom();
      drawLine({ text: line, x, size, bold: false });
      y -= pitch;
    }
  }
  function drawRule(width: number, grey: number) {
    const line = pathOf([
      [LEFT, y],
      [RIGHT, y],
    ]);
    draw(`q ${strokeColor([grey, grey, grey])} ${operator('w', width)} ${line} S Q`);
  }

  drawLine({ text: drawnText(t('TÉLÉCOPIE')), x: LEFT, size: 26, bold: true });
  y -= 18;
  drawRule(1.5, 0.2);
  y -= 30;
  for (const [label, value] of rows) {
    makeRoom();
    drawLine({ text: drawnText(label), x: LEFT, size: 11, bold: true });
    drawLines(value, { x: VALUES, size: 11, pitch: 16 });
    y -= 6;
  }
  y -= 8;
  makeRoom();
  drawRule(0.75, 0.5);
  y -= 28;
  drawLines(info.message, { x: LEFT, size: 12, pitch: 17 });

  const Resources = out.context.register(resources);
  for (const operators of pages) {
    const Contents = out.context.register(await contentStream(out.context, operators));
    setEntries(out.addPage([WIDTH, HEIGHT]).node, { Resources, Contents });
  }
  return { bytes: await savePdf(out), missingLetters: [...missing] };
}

function rowsOf({ to, from, fromNumber, subject, pages, date }: CoverPageInfo): (readonly [string, string])[] {
  const day = date.toLocaleDateString(coreLocale(), { day: '2-digit', month: '2-digit', year: 'numeric' });
  return [
    [t('Date'), day],
    [t('À'), to.map(({ name, number }) => name || number).join(', ')],
    [t('Fax'), to.map(({ number }) => number).join(', ')],
    [t('De'), fromNumber ? `${from} (${fromNumber})` : from],
    ...(subject ? [[t('Objet'), subject] as const] : []),
    [t('Pages'), t('{pages} + page de garde', { pages })],
  ];
}
