import { XML_HEADER } from './officeXml';
import { WORD_NAMESPACES } from './wordPackage';
import { lookXml, type WordLook } from './wordText';

/** `styles` come after those that every Word file has. Lines are `spacing` apart: 240 is a single one. */
export const stylesXml = (normal: WordLook, spacing: number, styles: string) =>
  `${XML_HEADER}<w:styles ${WORD_NAMESPACES}><w:docDefaults><w:rPrDefault><w:rPr>${lookXml(normal)}</w:rPr></w:rPrDefault>` +
  `<w:pPrDefault><w:pPr><w:widowControl/><w:spacing w:line="${spacing}" w:lineRule="auto"/></w:pPr></w:pPrDefault></w:docDefaults>` +
  '<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/><w:qFormat/></w:style>' +
  '<w:style w:type="character" w:default="1" w:styleId="DefaultParagraphFont"><w:name w:val="Default Paragraph Font"/></w:style>' +
  '<w:style w:type="table" w:default="1" w:styleId="TableNormal"><w:name w:val="Normal Table"/><w:tblPr><w:tblInd w:w="0" w:type="dxa"/>' +
  '<w:tblCellMar><w:top w:w="0" w:type="dxa"/><w:left w:w="108" w:type="dxa"/><w:bottom w:w="0" w:type="dxa"/>' +
  `<w:right w:w="108" w:type="dxa"/></w:tblCellMar></w:tblPr></w:style>${styles}</w:styles>`;

/** `properties` are those of a paragraph that follow its place among the headings. */
export const headingStyle = (level: number, look: WordLook, normal: WordLook, properties = '') =>
  `<w:style w:type="paragraph" w:styleId="Heading${level}"><w:name w:val="heading ${level}"/><w:basedOn w:val="Normal"/>` +
  '<w:next w:val="Normal"/><w:uiPriority w:val="9"/><w:qFormat/><w:pPr><w:keepNext/><w:keepLines/>' +
  `${properties}<w:outlineLvl w:val="${level - 1}"/></w:pPr><w:rPr>${lookXml(look, normal)}</w:rPr></w:style>`;
