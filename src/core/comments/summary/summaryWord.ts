import { WordPackage } from '../../officePackages/wordPackage';
import { headingStyle, stylesXml } from '../../officePackages/wordStyles';
import { lookXml, PLAIN_LOOK, runTextXml, type WordLook } from '../../officePackages/wordText';
import type { SummaryContent } from './summarizeComments';
import type { SummaryItem, SummarySort } from './summaryItems';
import { contentLines, itemParts, threadLines } from './summaryLines';

// Distances are in twentieths of a point, text sizes in halves.

const STYLES = stylesXml(
  PLAIN_LOOK,
  240,
  '<w:style w:type="paragraph" w:styleId="Title"><w:name w:val="Title"/><w:basedOn w:val="Normal"/><w:next w:val="Normal"/>' +
    `<w:qFormat/><w:pPr><w:spacing w:after="120"/></w:pPr><w:rPr>${lookXml({ ...PLAIN_LOOK, size: 40 }, PLAIN_LOOK)}</w:rPr></w:style>` +
    headingStyle(2, { ...PLAIN_LOOK, size: 28 }, PLAIN_LOOK, '<w:spacing w:before="360" w:after="60"/>'),
);

/** A4 with margins of an inch. */
const SECTION =
  '<w:sectPr><w:pgSz w:w="11906" w:h="16838"/>' +
  '<w:pgMar w:top="1440" w:right="1440" w:bottom="1440" w:left="1440" w:header="708" w:footer="708" w:gutter="0"/></w:sectPr>';

/** The summary as a Word file. */
export function wordSummary({ heading, subtitle, emptyText, groups, sortBy }: SummaryContent): Uint8Array {
  const file = new WordPackage();
  file.addPart('styles', STYLES);
  const paragraphs = [
    paragraph('<w:pStyle w:val="Title"/>', run(heading)),
    paragraph('<w:spacing w:after="240"/>', run(subtitle, { italic: true, color: '666666' })),
    ...(groups.length ? [] : [paragraph('', run(emptyText))]),
    ...groups.flatMap(({ heading, items }) => [
      paragraph('<w:pStyle w:val="Heading2"/>', run(heading)),
      ...items.flatMap(item => paragraphsOf(item, sortBy)),
    ]),
  ];
  return file.toFile(heading, paragraphs.join('') + SECTION);
}

const paragraph = (properties: string, runs: string) =>
  `<w:p>${properties && `<w:pPr>${properties}</w:pPr>`}${runs}</w:p>`;

function run(text: string, look: Partial<WordLook> = {}) {
  const properties = lookXml({ ...PLAIN_LOOK, ...look }, PLAIN_LOOK);
  return `<w:r>${properties && `<w:rPr>${properties}</w:rPr>`}${runTextXml(text)}</w:r>`;
}

function paragraphsOf(item: SummaryItem, sortBy: SummarySort) {
  const [first = '', ...others] = itemParts(item, sortBy);
  const rest = others.map(part => ` — ${part}`).join('');
  return [
    paragraph(
      '<w:keepNext/><w:spacing w:before="120"/>',
      run(first, { bold: true }) + (rest && run(rest, { color: '555555' })),
    ),
    ...contentLines(item.annotation).map(line => paragraph('<w:ind w:left="360"/>', run(line))),
    ...threadLines(item.annotation).map(line => paragraph('<w:ind w:left="720"/>', run(line, { color: '444444' }))),
  ];
}
