import { twips } from '../../officePackages/officeUnits';
import { lookXml, runTextXml } from '../../officePackages/wordText';
import type { MarginLine } from '../structure/exportStructure';
import { SINGLE } from '../structure/places/lineRoom';
import { lineSpacing } from '../structure/places/lineSpacing';
import { emptyParagraph, placeXml } from './paragraphXml';
import { lookOf } from './wordLooks';

/** A header or footer: one paragraph for each line. `width` is that of the text, in points, and `pictures` keep their places. */
export const marginXml = (lines: readonly MarginLine[], width: number, pictures = '') =>
  lines.map((line, at) => marginParagraph(line, twips(width), at ? '' : pictures)).join('') ||
  emptyParagraph({ content: pictures });

function marginParagraph({ parts, size, ...line }: MarginLine, width: number, pictures: string) {
  const look = `<w:rPr>${lookXml(lookOf({ text: '', ...line }, size))}</w:rPr>`;
  const run = (text: string) => `<w:r>${look}${runTextXml(text)}</w:r>`;
  const inner = parts.map(part =>
    typeof part === 'string'
      ? run(part)
      : `<w:fldSimple w:instr=" ${part.field === 'page' ? 'PAGE' : 'NUMPAGES'} ">${run('1')}</w:fldSimple>`,
  );
  const tabs = `<w:tabs><w:tab w:val="center" w:pos="${Math.round(width / 2)}"/><w:tab w:val="right" w:pos="${width}"/></w:tabs>`;
  const properties = parts.some(part => typeof part === 'string' && part.includes('\t')) ? tabs : '';
  return `<w:p><w:pPr>${properties}${placeXml(line, lineSpacing(SINGLE, line.font ?? ''))}${look}</w:pPr>${pictures}${inner.join('')}</w:p>`;
}
