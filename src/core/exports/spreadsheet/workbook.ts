/*
 * Lays out the parts of an xlsx package from planned sheets and zips them. Each sheet is written
 * with one shared style book, which becomes its own part once the loop is over. Names tie the
 * parts together: a sheet's number, a drawing's number and a picture's number recur in paths,
 * relationship targets and content types, so they must change together.
 */
import { escapeXml } from '../../../shared/xml';
import { contentTypesXml, NAMESPACES, relationshipsXml, XML_HEADER } from '../../officePackages/officeXml';
import { type PackagePart, zipParts } from '../../officePackages/zipParts';
import { SPREADSHEET } from './namespaces';
import { planSheets, type SheetPlan, type SpreadsheetOptions, type WordDocument } from './planSheets';
import { drawingXml } from './sheetDrawing';
import { sheetXml } from './sheetXml';
import { createStyleBook } from './styleBook';

/** An Excel workbook of the words of one file or more. */
export const pdfWordsToXlsx = (documents: readonly WordDocument[], options: SpreadsheetOptions = {}) =>
  zipParts(workbookParts(planSheets(documents, options)));

function workbookParts(sheets: readonly SheetPlan[]): PackagePart[] {
  const styles = createStyleBook();
  const sheetParts: PackagePart[] = [];
  const drawings: PackagePart[] = [];
  const pictures: PackagePart[] = [];
  // Counts the sheets with pictures, not all sheets, so drawing numbers have no gaps: if only the
  // third sheet has pictures, it gets drawing1.xml.
  let drawingCount = 0;

  for (const [index, { rows, images, edges }] of sheets.entries()) {
    const name = `sheet${index + 1}.xml`;
    const { xml, links } = sheetXml(rows, { styles, edges, hasDrawing: images.length > 0 });
    sheetParts.push([`xl/worksheets/${name}`, xml]);
    // A copy, so that the drawing can follow the links without changing what sheetXml returned.
    // Put last, it leaves the links in their places.
    const relationships = [...links];
    if (images.length) {
      const drawing = `drawing${++drawingCount}.xml`;
      relationships.push({ type: 'drawing', target: `../drawings/${drawing}` });
      const targets = images.map(({ file }) => {
        // Numbered across the whole workbook: after a sheet with two pictures, the next sheet's
        // first one is image3.png. The name must be read before the push below, which raises the
        // length.
        const picture = `media/image${pictures.length + 1}.png`;
        pictures.push([`xl/${picture}`, file]);
        return { type: 'image', target: `../${picture}` };
      });
      drawings.push(
        [`xl/drawings/${drawing}`, drawingXml(images)],
        [`xl/drawings/_rels/${drawing}.rels`, relationshipsXml(targets)],
      );
    }
    if (relationships.length) sheetParts.push([`xl/worksheets/_rels/${name}.rels`, relationshipsXml(relationships)]);
  }

  // The sheets lead the workbook's relationships and the styles come last, because workbookXml
  // calls sheet n rId n. An entry put before the sheets would shift them all.
  return [
    ['[Content_Types].xml', typesOf(sheets.length, drawingCount)],
    ['_rels/.rels', relationshipsXml([{ type: 'officeDocument', target: 'xl/workbook.xml' }])],
    ['xl/workbook.xml', workbookXml(sheets)],
    [
      'xl/_rels/workbook.xml.rels',
      relationshipsXml([
        ...sheets.map((_, index) => ({ type: 'worksheet', target: `worksheets/sheet${index + 1}.xml` })),
        { type: 'styles', target: 'styles.xml' },
      ]),
    ],
    ['xl/styles.xml', styles.toXml()],
    ...sheetParts,
    ...drawings,
    ...pictures,
  ];
}

const workbookXml = (sheets: readonly SheetPlan[]) =>
  `${XML_HEADER}<workbook xmlns="${SPREADSHEET}" xmlns:r="${NAMESPACES.relationships}"><sheets>${sheets
    .map(({ name }, index) => `<sheet name="${escapeXml(name)}" sheetId="${index + 1}" r:id="rId${index + 1}"/>`)
    .join('')}</sheets></workbook>`;

const OFFICE = 'application/vnd.openxmlformats-officedocument';

function typesOf(sheetCount: number, drawingCount: number) {
  // A count of 2 gives the paths ending in 1.xml and 2.xml, and 0 gives none. Pictures need no
  // entry here, as their extension is declared.
  const numbered = (count: number, path: string, type: string) =>
    Array.from({ length: count }, (_, index) => [`xl/${path}${index + 1}.xml`, `${OFFICE}.${type}+xml`] as const);
  return contentTypesXml(
    ['xml', 'png'],
    [
      ['xl/workbook.xml', `${OFFICE}.spreadsheetml.sheet.main+xml`],
      ['xl/styles.xml', `${OFFICE}.spreadsheetml.styles+xml`],
      ...numbered(drawingCount, 'drawings/drawing', 'drawing'),
      ...numbered(sheetCount, 'worksheets/sheet', 'spreadsheetml.worksheet'),
    ],
  );
}
