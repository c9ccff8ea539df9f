import { escapeXml } from '../../../shared/xml';
import { t } from '../../i18n';
import { contentTypesXml, NAMESPACES, XML_HEADER } from '../package/officeXml';
import { LINK_COLOR } from '../pages/windowsLook';
import { BULLETS } from './paragraphXml';
import { lookXml } from './runXml';
import type { NumberedList } from './wordFile';
import type { WordLook, WordLooks } from './wordLooks';

export const WORD_NAMESPACES =
  'xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main" ' +
  `xmlns:r="${NAMESPACES.relationships}" xmlns:a="${NAMESPACES.drawing}" ` +
  'xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing" ' +
  'xmlns:pic="http://schemas.openxmlformats.org/drawingml/2006/picture"';

const WORD_TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml';

/** `parts` are those of the folder "word", such as "footer". */
export const wordTypesXml = (parts: readonly string[]) =>
  contentTypesXml(
    ['xml', 'png', 'jpeg'],
    [
      ['word/document.xml', `${WORD_TYPE}.document.main+xml`],
      ...parts.map(part => [`word/${part}.xml`, `${WORD_TYPE}.${part}+xml`] as const),
      ['docProps/core.xml', 'application/vnd.openxmlformats-package.core-properties+xml'],
    ],
  );

export const PACKAGE_RELATIONSHIPS =
  `${XML_HEADER}<Relationships xmlns="${NAMESPACES.packageRelationships}">` +
  `<Relationship Id="rId1" Type="${NAMESPACES.relationships}/officeDocument" Target="word/document.xml"/>` +
  `<Relationship Id="rId2" Type="${NAMESPACES.packageRelationships}/metadata/core-properties" Target="docProps/core.xml"/></Relationships>`;

export const propertiesXml = (title: string) =>
  `${XML_HEADER}<cp:coreProperties xmlns:cp="http://schemas.openxmlformats.org/package/2006/metadata/core-properties" ` +
  `xmlns:dc="http://purl.org/dc/elements/1.1/"><dc:title>${escapeXml(title)}</dc:title>` +
  `<dc:creator>${escapeXml(t('Ostrel PDF (VEXA Duzavevirare)'))}</dc:creator></cp:coreProperties>`;

/** Without it, Word opens a file as one of its version of 2007. */
export const SETTINGS =
  `${XML_HEADER}<w:settings ${WORD_NAMESPACES}><w:compat><w:compatSetting w:name="compatibilityMode" ` +
  'w:uri="http://schemas.microsoft.com/office/word" w:val="15"/></w:compat></w:settings>';

/** What a single line takes in Word, in text sizes. */
const LINE_HEIGHTS: Readonly<Record<string, number>> = {
  Calibri: 1.22,
  Arial: 1.15,
  'Times New Roman': 1.15,
  'Courier New': 1.13,
  Verdana: 1.22,
  Tahoma: 1.21,
  Georgia: 1.14,
  'Segoe UI': 1.33,
};

/** So that a page still holds what it held: 240 is a single line. */
const lineSpacing = (pitch: number, font: string) =>
  Math.round(Math.max(0.8, pitch / (LINE_HEIGHTS[font] ?? 1.17)) * 240);

export function stylesXml(looks: WordLooks, pitch: number): string {
  const normal = looks.get('Normal') as WordLook;
  const headings = Array.from({ length: 6 }, (_, index) => {
    const level = index + 1;
    const look = looks.get(`Heading${level}`) ?? { ...normal, bold: true, size: Math.max(normal.size, 34 - 4 * level) };
    return (
      `<w:style w:type="paragraph" w:styleId="Heading${level}"><w:name w:val="heading ${level}"/><w:basedOn w:val="Normal"/>` +
      `<w:next w:val="Normal"/><w:uiPriority w:val="9"/><w:qFormat/><w:pPr><w:keepNext/><w:keepLines/>` +
      `<w:outlineLvl w:val="${index}"/></w:pPr><w:rPr>${lookXml(look, normal)}</w:rPr></w:style>`
    );
  });
  const borders = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].map(
    side => `<w:${side} w:val="single" w:sz="4" w:space="0" w:color="auto"/>`,
  );
  return (
    `${XML_HEADER}<w:styles ${WORD_NAMESPACES}><w:docDefaults><w:rPrDefault><w:rPr>${lookXml(normal)}</w:rPr></w:rPrDefault>` +
    `<w:pPrDefault><w:pPr><w:spacing w:line="${lineSpacing(pitch, normal.font)}" w:lineRule="auto"/></w:pPr></w:pPrDefault></w:docDefaults>` +
    '<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/><w:qFormat/></w:style>' +
    '<w:style w:type="character" w:default="1" w:styleId="DefaultParagraphFont"><w:name w:val="Default Paragraph Font"/></w:style>' +
    '<w:style w:type="table" w:default="1" w:styleId="TableNormal"><w:name w:val="Normal Table"/><w:tblPr><w:tblInd w:w="0" w:type="dxa"/>' +
    '<w:tblCellMar><w:top w:w="0" w:type="dxa"/><w:left w:w="108" w:type="dxa"/><w:bottom w:w="0" w:type="dxa"/>' +
    '<w:right w:w="108" w:type="dxa"/></w:tblCellMar></w:tblPr></w:style>' +
    headings.join('') +
    '<w:style w:type="paragraph" w:styleId="ListParagraph"><w:name w:val="List Paragraph"/><w:basedOn w:val="Normal"/><w:qFormat/></w:style>' +
    `<w:style w:type="character" w:styleId="Hyperlink"><w:name w:val="Hyperlink"/><w:rPr><w:color w:val="${LINK_COLOR}"/><w:u w:val="single"/></w:rPr></w:style>` +
    '<w:style w:type="table" w:styleId="TableGrid"><w:name w:val="Table Grid"/><w:basedOn w:val="TableNormal"/>' +
    `<w:tblPr><w:tblBorders>${borders.join('')}</w:tblBorders></w:tblPr></w:style></w:styles>`
  );
}

const LEVELS = [0, 1, 2, 3, 4, 5, 6, 7, 8];
const SIGNS = ['•', '◦', '▪'];

export function numberingXml(lists: readonly NumberedList[]): string {
  const definition = (id: number, format: string, textOf: (level: number) => string) => {
    const levels = LEVELS.map(
      level =>
        `<w:lvl w:ilvl="${level}"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${textOf(level)}"/>` +
        `<w:lvlJc w:val="left"/><w:pPr><w:ind w:left="${720 + 360 * level}" w:hanging="360"/></w:pPr></w:lvl>`,
    );
    return `<w:abstractNum w:abstractNumId="${id}"><w:multiLevelType w:val="hybridMultilevel"/>${levels.join('')}</w:abstractNum>`;
  };
  const numbers = lists.map(
    ({ number, level, start }) =>
      `<w:num w:numId="${number}"><w:abstractNumId w:val="1"/>` +
      `<w:lvlOverride w:ilvl="${level}"><w:startOverride w:val="${start}"/></w:lvlOverride></w:num>`,
  );
  const bullets = definition(0, 'bullet', level => SIGNS[level % SIGNS.length] as string);
  return (
    `${XML_HEADER}<w:numbering ${WORD_NAMESPACES}>${bullets}${definition(1, 'decimal', level => `%${level + 1}.`)}` +
    `<w:num w:numId="${BULLETS}"><w:abstractNumId w:val="0"/></w:num>${numbers.join('')}</w:numbering>`
  );
}
