import { heaviest } from '../../../shared/heaviest';
import { t } from '../../i18n';
import type { HexColor } from '../pages/exportPage';
import type { ExportStructure, ParagraphBlock } from '../structure/exportStructure';
import { type NoteNumbers, noteNumbers } from '../structure/noteNumbers';
import { lineSpacing } from '../structure/places/lineSpacing';
import { halfPoints, rtfEscape } from './rtfText';

const FALLBACK_FONT = 'Calibri';

/** Fonts and colours, which the text names by their numbers: they stand in front of it, so the head is written last. */
export class RtfTables {
  private readonly fonts = new Map([[FALLBACK_FONT, 0]]);
  /** Number 0 is the automatic colour. */
  private readonly colors = new Map<HexColor, number>();

  readonly noteNumbers: NoteNumbers;
  readonly #pitch: number;
  readonly #kerning: string;

  constructor({ pitch, isKerned, pages }: Pick<ExportStructure, 'pitch' | 'isKerned' | 'pages'>) {
    this.noteNumbers = noteNumbers({ pages });
    this.#pitch = pitch;
    this.#kerning = isKerned ? '\\kerning2' : '';
  }

  /** Begins a paragraph, which has nothing of the one before. Its end has its font too, or the last line would be too high. */
  paragraph({ runs, size, pitch = this.#pitch }: Pick<ParagraphBlock, 'runs' | 'size' | 'pitch'>): string {
    const font = heaviest(runs.map(run => [run.font, run.text.length])) ?? FALLBACK_FONT;
    const number = this.font(font);
    const half = halfPoints(size);
    const spacing = lineSpacing(pitch, font);
    return [
      '\\pard\\plain',
      number ? `\\f${number}` : '',
      half === 24 ? '' : `\\fs${half}`,
      this.#kerning,
      Math.abs(spacing - 240) > 3 ? `\\sl${spacing}\\slmult1` : '',
    ].join('');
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
      `${paper(width, height)}\\ftnbj${this.noteNumbers === 'eachPage' ? '\\ftnrstpg' : ''}`,
      '{\\*\\ftnsep\\pard\\plain\\chftnsep}',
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
