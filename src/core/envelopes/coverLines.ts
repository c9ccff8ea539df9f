// Where the texts of a cover stand, but for those that change with its files. Lengths are in points, upwards from the lower
// left corner.
import { clamp } from '../../shared/clamp';
import { layoutRich, type RichSegment } from '../comments/text/richLayout';
import type { Rgb } from '../geometry/color';
import type { Point } from '../geometry/geometry';
import { PAGE_FORMAT_SIZES } from '../geometry/pageFormats';
import { coreLocale, t } from '../i18n';
import type { EnvelopeLook, EnvelopeRequest } from './envelope';
import { USUAL_TEXT_TOP } from './template';

export const [WIDTH, HEIGHT] = PAGE_FORMAT_SIZES.A4;
export const MARGIN = 56;

/** #0d182c */
export const NAVY: Rgb = [13 / 255, 24 / 255, 44 / 255];
export const GREY: Rgb = [0.35, 0.38, 0.45];
export const DARK: Rgb = [0.1, 0.1, 0.12];
const WHITE: Rgb = [1, 1, 1];
const PALE: Rgb = [0.85, 0.89, 0.95];

export interface PlacedLine {
  segments: readonly RichSegment[];
  at: Point;
  color: Rgb;
}

interface Style {
  size: number;
  bold?: true;
  color?: Rgb;
  /** Below each of its lines. */
  gap?: number;
}

export interface CoverTexts {
  request: EnvelopeRequest;
  heading: string;
  /** The receiver needs one. */
  hasPassword: boolean;
}

/** On a background, the height at which the text begins. */
export const textTopOf = ({ textTop = USUAL_TEXT_TOP }: EnvelopeLook) => HEIGHT * (1 - clamp(textTop, 0.1, 0.8));

/** A line of its own on the first page. */
export interface Summary {
  text: string;
  at: Point;
  size: number;
  color: Rgb;
}

interface CoverLines {
  /** The lines of each page. */
  pages: PlacedLine[][];
  /** How many files there are, and since when. Absent where that isn't told. */
  summary?: Summary | undefined;
  /** On the last page, the height at which the list of the files begins. */
  listTop: number;
}

export function coverLines({ request, heading, hasPassword }: CoverTexts, look?: EnvelopeLook): CoverLines {
  const { files, fields = [], date = new Date() } = request;
  const [title, sender, message] = [request.title.trim(), request.sender.trim(), request.message.trim()];
  const pages: PlacedLine[][] = [[]];
  let y = HEIGHT;
  function write(text: string, { size, bold, color = DARK, gap = 6 }: Style) {
    const run = { text: text.replace(/\r\n?/g, '\n'), ...(bold && { bold }) };
    for (const { segments } of layoutRich([run], size, null, WIDTH - 2 * MARGIN)) {
      if (y < MARGIN + size) {
        pages.push([]);
        y = HEIGHT - MARGIN;
      }
      pages.at(-1)?.push({ segments, at: [MARGIN, y], color });
      y -= size + gap;
    }
  }

  const day = date.toLocaleDateString(coreLocale());
  let summary: Summary | undefined;
  function writeDate(size: number, color: Rgb) {
    if (hasPassword) write(`${t('Documents protégés par mot de passe')} — ${day}`, { size, color });
    else summary = { text: `${gathered(files.length)} — ${day}`, at: [MARGIN, y], size, color };
  }
  if (look?.background) {
    const top = textTopOf(look);
    y = top - 6;
    write(heading, { size: 18, bold: true, color: NAVY, gap: 0 });
    writeDate(10, GREY);
    y = top - 52;
  } else {
    y = HEIGHT - 62;
    write(heading, { size: 24, bold: true, color: WHITE, gap: 2 });
    writeDate(11, PALE);
    y = HEIGHT - 150;
  }

  if (title) write(title, { size: 16, bold: true, color: NAVY, gap: 8 });
  if (sender) write(`De : ${sender}`, { size: 11, color: GREY });
  for (const { label, value } of fields) if (value.trim()) write(`${label} : ${value.trim()}`, { size: 11 });
  y -= 8;
  if (message) write(message, { size: 11 });
  return { pages, summary, listTop: y };
}

export const gathered = (length: number) =>
  length === 1 ? t('1 fichier réuni') : t('{length} fichiers réunis', { length });
