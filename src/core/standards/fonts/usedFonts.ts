import { t } from '../../i18n';
import { asDict, dictAt, listAt, nameAt, objectAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { decodeNameText } from '../../pdf/textString';
import { withoutSubsetTag } from '../../pdfFonts/fontNames';
import { drawingsOf } from '../inspection/drawings';
import { type FontUse, VISIBLE } from '../inspection/fontUses';
import type { Inspection } from '../inspection/inspection';

const PROGRAMS = ['FontFile', 'FontFile2', 'FontFile3'];

export const usedFonts = (seen: Inspection) => [...seen.once(drawingsOf).fonts.uses.values()];
export const isVisible = ({ codes }: FontUse) => [...codes.values()].some(how => how & VISIBLE);

export const cidFontOf = (font: PDFDict) => asDict(listAt(font, 'DescendantFonts')?.[0]);
export const descriptorOf = (font: PDFDict) => dictAt(cidFontOf(font) ?? font, 'FontDescriptor');
export const hasProgram = (font: PDFDict) =>
  nameAt(font, 'Subtype') === 'Type3' || PROGRAMS.some(key => objectAt(descriptorOf(font), key));

/** As the user knows it. */
export const fontName = ({ font }: Pick<FontUse, 'font'>) =>
  withoutSubsetTag(decodeNameText(nameAt(font, 'BaseFont') ?? nameAt(font, 'Name') ?? '')) || t('police sans nom');
