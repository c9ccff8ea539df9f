import { escapeXml } from '../../../shared/xml';
import type { MarginLine } from '../structure/exportStructure';
import { halfPoints } from './wordLooks';

/** A header or footer: one paragraph for each line. */
export const marginXml = (lines: readonly MarginLine[]) => lines.map(marginParagraph).join('');

function marginParagraph({ parts, size }: MarginLine) {
  const look = `<w:rPr><w:sz w:val="${halfPoints(size)}"/><w:szCs w:val="${halfPoints(size)}"/></w:rPr>`;
  const run = (text: string) => `<w:r>${look}<w:t xml:space="preserve">${escapeXml(text)}</w:t></w:r>`;
  const inner = parts.map(part =>
    typeof part === 'string'
      ? run(part)
      : `<w:fldSimple w:instr=" ${part.field === 'page' ? 'PAGE' : 'NUMPAGES'} ">${run('1')}</w:fldSimple>`,
  );
  return `<w:p><w:pPr><w:jc w:val="center"/></w:pPr>${inner.join('')}</w:p>`;
}
