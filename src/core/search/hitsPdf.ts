import { fillColor, formatName, operator } from '../content/writeContent';
import { newDocument } from '../creation/newDocument';
import type { Rgb } from '../geometry/color';
import { PAGE_FORMAT_SIZES } from '../geometry/pageFormats';
import { coreLocale, t } from '../i18n';
import { setEntries } from '../pdf/objects';
import { savePdf } from '../pdf/savePdf';
import { contentStream } from '../pdf/streams/deflate';
import { drawnText, fontPieces } from '../pdfFonts/fontPieces';
import { fontsIn } from '../systemFonts/drawPiece';
import { createFontsFor } from '../systemFonts/fontsFor';
import { foreignLetters } from '../systemFonts/foreignLetters';
import { letterFonts } from '../systemFonts/systemFonts';
import type { FileHit } from './fileHits';
import { groupHits, kindLabel } from './hitGroups';

// In points.
const [WIDTH, HEIGHT] = PAGE_FORMAT_SIZES.A4;
const MARGIN = 50;
const LINE_PITCH = 1.35;

const DARK: Rgb = [0.1, 0.1, 0.1];
const GREY: Rgb = [0.4, 0.4, 0.4];
const BLUE: Rgb = [0.05, 0.25, 0.6];

interface Piece {
  text: string;
  color: Rgb;
  bold?: boolean;
}
interface Paragraph {
  pieces: Piece[];
  size: number;
  indent?: number;
  /** Free room above it. */
  above?: number;
}

/** A list to print. Letters that the standard fonts lack are written with installed ones. */
export async function hitsPdf(hits: readonly FileHit[], query: string, now = new Date()): Promise<Uint8Array> {
  const title = t('Résultats de recherche');
  const out = await newDocument(title);
  const paragraphs = paragraphsOf(title, hits, query, now);
  const texts = paragraphs.flatMap(({ pieces }) =>
    pieces.map(({ text, bold = false }) => ({ text: drawnText(text), font: { bold, italic: false } })),
  );
  const fontsFor = await createFontsFor(out, await letterFonts(foreignLetters(texts)));
  const resources = out.context.obj({});
  const Resources = out.context.register(resources);
  const { nameOf } = fontsIn(resources, fontsFor);

  /** At a size of one point. Most words come back thousands of times. */
  const words = new Map<string, { width: number; parts: { font: string; shown: string }[] }>();
  function measured(word: string, bold: boolean) {
    const key = `${bold} ${word}`;
    const known = words.get(key);
    if (known) return known;
    const parts = fontPieces(word).flatMap(piece => fontsFor(piece, { family: 'helvetica', bold, italic: false }));
    const measure = {
      width: parts.reduce((sum, part) => sum + part.width, 0),
      parts: parts.map(({ font, text }) => ({ font: formatName(nameOf(font)), shown: `${font.encodeText(text)} Tj` })),
    };
    words.set(key, measure);
    return measure;
  }

  let operators: string[] = [];
  let y = HEIGHT - MARGIN;
  async function endPage() {
    const Contents = out.context.register(await contentStream(out.context, operators));
    setEntries(out.addPage([WIDTH, HEIGHT]).node, { Resources, Contents });
    [operators, y] = [[], HEIGHT - MARGIN];
  }

  for (const { pieces, size, indent = 0, above = 0 } of paragraphs) {
    const start = MARGIN + indent;
    const pitch = LINE_PITCH * size;
    let x = start;
    y -= above;
    if (y - pitch < MARGIN) await endPage();
    for (const { text, color, bold = false } of pieces) {
      for (const word of drawnText(text).match(/ +|[^ ]+/g) ?? []) {
        const { parts, width: unitWidth } = measured(word, bold);
        const width = unitWidth * size;
        const isSpace = word.startsWith(' ');
        if (isSpace && x === start) continue;
        if (!isSpace && x > start && x + width > WIDTH - MARGIN) {
          [x, y] = [start, y - pitch];
          if (y - pitch < MARGIN) await endPage();
        }
        if (!isSpace) {
          operators.push(`BT ${fillColor(color)} ${operator('Td', x, y)}`);
          for (const { font, shown } of parts) operators.push(`${font} ${operator('Tf', size)} ${shown}`);
          operators.push('ET');
        }
        x += width;
      }
    }
    y -= pitch;
  }
  await endPage();
  return savePdf(out);
}

function paragraphsOf(title: string, hits: readonly FileHit[], query: string, now: Date): Paragraph[] {
  const groups = groupHits(hits, 'best');
  const found = t('{length} résultat(s) dans {size} fichier(s), le {toLocaleDateString} à {toLocaleTimeString}', {
    length: hits.length,
    size: groups.length,
    toLocaleDateString: now.toLocaleDateString(coreLocale()),
    toLocaleTimeString: now.toLocaleTimeString(coreLocale(), { hour: '2-digit', minute: '2-digit' }),
  });
  const asked = query.trim() || t('(critères sur les propriétés)');
  return [
    { size: 16, pieces: [{ text: title, color: DARK, bold: true }] },
    {
      size: 10,
      pieces: [
        { text: `« ${asked} » — `, color: DARK },
        { text: found, color: GREY },
      ],
    },
    ...groups.flatMap(({ name, location, hits }, rank): Paragraph[] => [
      { size: 11.5, above: rank ? 6 : 12, pieces: [{ text: `${name} (${hits.length})`, color: DARK, bold: true }] },
      { size: 8, pieces: [{ text: location, color: GREY }] },
      ...hits.map(hitParagraph),
    ]),
  ];
}

const hitParagraph = ({ pageNumber, kind, excerpt: { before, match, after } }: FileHit): Paragraph => ({
  size: 9.5,
  indent: 12,
  pieces: [
    { text: `p. ${pageNumber ?? '—'} · ${kindLabel(kind)} : `, color: GREY },
    { text: before, color: DARK },
    { text: match, color: BLUE, bold: true },
    { text: after, color: DARK },
  ],
});
