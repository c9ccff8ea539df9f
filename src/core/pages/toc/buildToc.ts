import { dashes, pathOf, strokeColor } from '../../comments/file/contentPaths';
import { drawSegments } from '../../comments/file/drawText';
import { fillColor, operator } from '../../content/writeContent';
import { t } from '../../i18n';
import { setEntries } from '../../pdf/objects';
import { PDFDocument } from '../../pdf/pdflib';
import { savePdf } from '../../pdf/savePdf';
import { fontsIn, type TextFonts } from '../../systemFonts/drawPiece';
import { createFontsFor } from '../../systemFonts/fontsFor';
import { foreignLetters } from '../../systemFonts/foreignLetters';
import { letterFonts } from '../../systemFonts/systemFonts';
import { tagToc } from './tagToc';
import type { TocEntry } from './tocEntries';
import { layoutToc, type TocLeader, type TocLink, type TocPage, type TocText } from './tocLayout';
import { markTocPage } from './tocMark';
import type { TocOptions } from './tocOptions';

export interface TocOrder {
  entries: readonly TocEntry[];
  options: TocOptions;
  /** The index in the document before which it goes; absent for a document of its own. */
  at?: number;
  /** Of many pages, a preview needs only the first. */
  firstPage?: boolean;
  /** For a document that screen readers find their way in. */
  tagged?: boolean;
}

export interface BuiltToc {
  bytes: Uint8Array;
  /** Of the whole table. */
  pageCount: number;
  links: TocLink[];
  /** Letters that no font has: question marks stand in their place. */
  missingLetters: string[];
}

/** A PDF of the table alone. Its links lead to pages of another document, which writes them. */
export async function buildToc({ entries, options, at, firstPage, tagged }: TocOrder): Promise<BuiltToc> {
  const { width, height, pages, links } = layoutToc(entries, options, at);
  const drawn = firstPage ? pages.slice(0, 1) : pages;

  const out = await PDFDocument.create({ updateMetadata: false });
  out.setTitle(options.title.trim() || t('Table des matières'));
  const segments = drawn.flatMap(page => page.texts.flatMap(text => text.segments));
  const missing = new Set<string>();
  const fonts = await letterFonts(foreignLetters(segments));
  const fontsFor = await createFontsFor(out, fonts, letter => missing.add(letter));
  const resources = out.context.obj({});
  const Resources = out.context.register(resources);
  const textFonts = fontsIn(resources, fontsFor);
  for (const content of drawn) {
    const page = out.addPage([width, height]);
    const stream = out.context.flateStream(drawPage(content, options.leaderStyle, textFonts));
    setEntries(page.node, { Resources, Contents: out.context.register(stream) });
    markTocPage(page, options);
  }
  if (tagged) tagToc(out, drawn);
  return { bytes: await savePdf(out), pageCount: pages.length, links, missingLetters: [...missing] };
}

const drawPage = ({ texts, leaders }: TocPage, style: TocOptions['leaderStyle'], fonts: TextFonts) =>
  [
    ...texts.flatMap((text, MCID) => [`/P <</MCID ${MCID}>> BDC`, ...drawText(text, fonts), 'EMC']),
    '/Artifact BMC',
    ...leaders.map(leader => drawLeader(leader, style)),
    'EMC',
  ].join('\n');

const drawText = ({ segments, x, y, color }: TocText, fonts: TextFonts) => [
  fillColor(color),
  ...drawSegments(segments, [x, y], fonts),
];

/** From its number to its title, so that the dots of all lines stand under each other. */
function drawLeader({ from, to, y, size, color, dotWidth }: TocLeader, style: TocOptions['leaderStyle']) {
  const stroke = (width: number, height: number, start: number, end: number, ...pattern: readonly string[]) =>
    [
      'q',
      strokeColor(color),
      operator('w', width),
      ...pattern,
      pathOf([
        [start, height],
        [end, height],
      ]),
      'S Q',
    ].join(' ');

  if (style === 'line') return stroke(Math.max(0.4, 0.05 * size), y, from, to);
  if (style === 'dashes') {
    const [dash, step] = [0.35 * size, 0.6 * size];
    const count = Math.floor((to - from - dash) / step) + 1;
    if (count < 1) return '';
    return stroke(
      Math.max(0.4, 0.06 * size),
      y + 0.25 * size,
      to,
      to - (count - 1) * step - dash,
      dashes([dash, step - dash]),
    );
  }
  // Dashes without a length have round ends, and nothing else.
  const radius = Math.max(0.4, 0.06 * size);
  if (to - radius < from) return '';
  const step = Math.max(2 * dotWidth, 0.5 * size);
  return stroke(2 * radius, y + radius, to - radius, from, '1 J', dashes([0, step]));
}
