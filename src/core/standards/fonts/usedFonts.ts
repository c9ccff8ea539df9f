/*
 * Lists the fonts that the drawings use and answers basic questions about them, from their
 * dictionaries and the codes recorded for them. The list rests on the shared result of
 * `drawingsOf`.
 */
import { t } from '../../i18n';
import { asDict, dictAt, listAt, nameAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { decodeNameText } from '../../pdf/textString';
import { withoutSubsetTag } from '../../pdfFonts/fontNames';
import { hasFontProgram } from '../../pdfFonts/fontPrograms';
import { drawingsOf } from '../inspection/drawings';
import { type FontUse, VISIBLE } from '../inspection/fontUses';
import type { Inspection } from '../inspection/inspection';

export const usedFonts = (seen: Inspection) => [...seen.once(drawingsOf).fonts.uses.values()];
/**
 * One code shown visibly is enough, even if the others are invisible.
 */
export const isVisible = ({ codes }: FontUse) => [...codes.values()].some(how => how & VISIBLE);

export const cidFontOf = (font: PDFDict) => asDict(listAt(font, 'DescendantFonts')?.[0]);
/**
 * A composite font has its descriptor in its descendant; other fonts have it themselves.
 */
export const descriptorOf = (font: PDFDict) => dictAt(cidFontOf(font) ?? font, 'FontDescriptor');
export const hasProgram = (font: PDFDict) => nameAt(font, 'Subtype') === 'Type3' || hasFontProgram(descriptorOf(font));

/** As the user knows it. */
export const fontName = ({ font }: Pick<FontUse, 'font'>) =>
  withoutSubsetTag(decodeNameText(nameAt(font, 'BaseFont') ?? nameAt(font, 'Name') ?? '')) || t('police sans nom');
