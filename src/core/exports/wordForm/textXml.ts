import { escapeXml } from '../../../shared/xml';
import { twips } from '../../officePackages/officeUnits';
import { fontXml } from '../../officePackages/wordText';
import { frameXml } from './frameXml';
import type { FormRun, FramedText } from './wordFormPage';

/** Where Word puts the baseline in a line of an exact height. */
const ABOVE_BASELINE = 0.8;
/** Where the font isn't installed, another one may be wider. */
const SPARE_WIDTH = 0.15;

/** A paragraph as it stands on the page, line by line. */
export function textXml(text: FramedText, pageHeight: number, id: number): string {
  const { left, width, lineHeight, align, baseline, lines } = text;
  const top = pageHeight - baseline - ABOVE_BASELINE * lineHeight;
  const paragraph =
    `<w:p><w:pPr><w:spacing w:before="0" w:after="0" w:line="${twips(lineHeight)}" w:lineRule="exact"/>` +
    `<w:jc w:val="${align}"/></w:pPr>${lines.map(runs => runs.map(runXml).join('')).join('<w:r><w:br/></w:r>')}</w:p>`;
  const spare = SPARE_WIDTH * width + lineHeight;
  const before = { left: 0, center: spare / 2, right: spare }[align];
  const place = { left: left - before, top, width: width + spare, height: lineHeight * lines.length };
  return frameXml(place, id, paragraph);
}

/** The order of these elements is part of the format. */
function runXml({ text, font, size, bold, italic, color, rise, spacing, stretch }: FormRun): string {
  const [between, raised, height] = [twips(spacing), Math.round(rise * 2), size * 2];
  return [
    `<w:r><w:rPr>${fontXml(font)}`,
    bold && '<w:b/>',
    italic && '<w:i/>',
    `<w:color w:val="${color}"/>`,
    between && `<w:spacing w:val="${between}"/>`,
    stretch !== 1 && `<w:w w:val="${Math.min(Math.max(Math.round(stretch * 100), 1), 600)}"/>`,
    raised && `<w:position w:val="${raised}"/>`,
    `<w:sz w:val="${height}"/><w:szCs w:val="${height}"/></w:rPr><w:t xml:space="preserve">${escapeXml(text)}</w:t></w:r>`,
  ]
    .filter(Boolean)
    .join('');
}
