import { runTextXml } from '../../officePackages/wordText';
import type { MarginLine } from '../structure/exportStructure';
import { halfPoints } from './wordLooks';

/** A header or footer: one paragraph for each line. `width` is that of the text, in points. */
export const marginXml = (lines: readonly MarginLine[], width: number) =>
  lines.map(line => marginParagraph(line, Math.round(width * 20))).join('');

function marginParagraph({ parts, size, align, color }: MarginLine, width: number) {
  const look = `<w:rPr>${color ? `<w:color w:val="${color}"/>` : ''}<w:sz w:val="${halfPoints(size)}"/><w:szCs w:val="${halfPoints(size)}"/></w:rPr>`;
  const run = (text: string) => `<w:r>${look}${runTextXml(text)}</w:r>`;
  const inner = parts.map(part =>
    typeof part === 'string'
      ? run(part)
      : `<w:fldSimple w:instr=" ${part.field === 'page' ? 'PAGE' : 'NUMPAGES'} ">${run('1')}</w:fldSimple>`,
  );
  const tabs = `<w:tabs><w:tab w:val="center" w:pos="${Math.round(width / 2)}"/><w:tab w:val="right" w:pos="${width}"/></w:tabs>`;
  const properties = parts.some(part => typeof part === 'string' && part.includes('\t')) ? tabs : '';
  return `<w:p><w:pPr>${properties}${align ? `<w:jc w:val="${align}"/>` : ''}</w:pPr>${inner.join('')}</w:p>`;
}
