import { t } from '../../i18n';
import type { HexColor } from '../pages/exportPage';
import { halfPoints, rtfEscape } from './rtfText';

const FALLBACK_FONT = 'Calibri';

/** Fonts and colours, which the text names by their numbers: they stand in front of it, so the head is written last. */
export class RtfTables {
  private readonly fonts = new Map([[FALLBACK_FONT, 0]]);
  /** Number 0 is the automatic colour. */
  private readonly colors = new Map<HexColor, number>();

  /** From one baseline of a text to the next, in text sizes. */
  constructor(private readonly pitch: number) {}

  /** Begins a paragraph, which has nothing of the one before. Its end has its size too, or the last line would be too high. */
  paragraph(size: number): string {
    const half = halfPoints(size);
    // Most fonts take 1.17 of their size, which is 240.
    const spacing = this.pitch > 1.18 ? `\\sl${Math.round((this.pitch / 1.17) * 240)}\\slmult1` : '';
    return `\\pard\\plain${half === 24 ? '' : `\\fs${half}`}${spacing}`;
  }

  font(name: string | undefined): number {
    const clean = name?.replace(/[;{}\\]/g, '') || FALLBACK_FONT;
    return numberIn(this.fonts, clean, this.fonts.size);
  }

  color(hex: string | undefined): number {
    return /^[\da-f]{6}$/i.test(hex ?? '') ? numberIn(this.colors, String(hex).toUpperCase(), this.colors.size + 1) : 0;
  }

  /** The paper is measured in twips. */
  head(title: string, width: number, height: number): string {
    const fonts = [...this.fonts].map(
      ([name, number]) => `{\\f${number}${number ? '\\fnil' : '\\fswiss'}\\fcharset0 ${rtfEscape(name)};}`,
    );
    const colors = [...this.colors.keys()].map(hex => {
      const [red, green, blue] = [0, 2, 4].map(at => Number.parseInt(hex.slice(at, at + 2), 16));
      return `\\red${red}\\green${green}\\blue${blue};`;
    });
    return [
      '{\\rtf1\\ansi\\ansicpg1252\\deff0\\uc1',
      `{\\fonttbl${fonts.join('')}}`,
      `{\\colortbl;${colors.join('')}}`,
      documentInfo(title),
      paper(width, height),
    ].join('\r\n');
  }
}

function numberIn(table: Map<string, number>, name: string, next: number): number {
  const number = table.get(name) ?? next;
  table.set(name, number);
  return number;
}

export const documentInfo = (title: string) =>
  `{\\info{\\title ${rtfEscape(title)}}{\\author ${rtfEscape(t('Ostrel PDF (VEXA Duzavevirare)'))}}}`;

/** In twips. */
export const A4 = [11906, 16838] as const;

export const paper = (width: number, height: number) =>
  `\\paperw${width}\\paperh${height}\\margl1134\\margr1134\\margt1134\\margb1134\\viewkind4`;
