import { headingStyle, stylesXml } from '../../officePackages/wordStyles';
import { lookXml, type WordLook } from '../../officePackages/wordText';
import { LINK_COLOR } from '../pages/windowsLook';
import type { ExportStructure } from '../structure/exportStructure';
import { lineSpacing } from '../structure/places/lineSpacing';
import type { WordLooks } from './wordLooks';

export function styleSheet(
  looks: WordLooks,
  { pitch, isKerned }: Pick<ExportStructure, 'pitch' | 'isKerned'>,
  language?: string,
): string {
  const normal = looks.get('Normal') as WordLook;
  const headings = [1, 2, 3, 4, 5, 6].map(level => {
    const look = looks.get(`Heading${level}`) ?? { ...normal, bold: true, size: Math.max(normal.size, 34 - 4 * level) };
    return headingStyle(level, look, normal);
  });
  const borders = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].map(
    side => `<w:${side} w:val="single" w:sz="4" w:space="0" w:color="auto"/>`,
  );
  return stylesXml(
    { ...normal, isKerned, language },
    lineSpacing(pitch, normal.font),
    headings.join('') +
      '<w:style w:type="paragraph" w:styleId="ListParagraph"><w:name w:val="List Paragraph"/><w:basedOn w:val="Normal"/><w:qFormat/></w:style>' +
      `<w:style w:type="character" w:styleId="Hyperlink"><w:name w:val="Hyperlink"/><w:rPr><w:color w:val="${LINK_COLOR}"/><w:u w:val="single"/></w:rPr></w:style>` +
      '<w:style w:type="paragraph" w:styleId="FootnoteText"><w:name w:val="footnote text"/><w:basedOn w:val="Normal"/>' +
      `<w:pPr><w:spacing w:line="240" w:lineRule="auto"/></w:pPr><w:rPr>${lookXml(looks.get('FootnoteText') as WordLook, normal)}</w:rPr></w:style>` +
      '<w:style w:type="character" w:styleId="FootnoteReference"><w:name w:val="footnote reference"/>' +
      '<w:rPr><w:vertAlign w:val="superscript"/></w:rPr></w:style>' +
      '<w:style w:type="table" w:styleId="TableGrid"><w:name w:val="Table Grid"/><w:basedOn w:val="TableNormal"/>' +
      `<w:tblPr><w:tblBorders>${borders.join('')}</w:tblBorders></w:tblPr></w:style>`,
  );
}
