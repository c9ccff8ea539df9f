import { twips } from '../../officePackages/officeUnits';
import type { NoteNumbers } from '../structure/noteNumbers';
import type { PageSection } from '../structure/sections';

interface SectionParts {
  margins: readonly { type: 'header' | 'footer'; relation: string }[];
  /** From the edge of the paper, in points. */
  headerTop: number;
  footerBottom: number;
  legal: boolean;
  firstPage: number;
  hasTitlePage: boolean;
  notes: NoteNumbers;
}

/** The order of these elements is part of the format. */
export function sectionXml(
  { width, height, columns, isRuled, isBelow, margins }: PageSection,
  parts: SectionParts,
): string {
  const { left, right, top, bottom } = margins;
  return [
    '<w:sectPr>',
    ...parts.margins.map(({ type, relation }) => `<w:${type}Reference w:type="default" r:id="${relation}"/>`),
    parts.notes === 'eachPage' && '<w:footnotePr><w:numRestart w:val="eachPage"/></w:footnotePr>',
    isBelow && '<w:type w:val="continuous"/>',
    `<w:pgSz w:w="${twips(width)}" w:h="${twips(height)}"${width > height ? ' w:orient="landscape"' : ''}/>`,
    `<w:pgMar w:top="${twips(top)}" w:right="${twips(right)}" w:bottom="${twips(bottom)}" w:left="${twips(left)}"`,
    ` w:header="${twips(parts.headerTop)}" w:footer="${twips(parts.footerBottom)}" w:gutter="0"/>`,
    parts.legal && LEGAL,
    parts.firstPage !== 1 && `<w:pgNumType w:start="${Math.max(0, parts.firstPage)}"/>`,
    columns.length > 1 && columnsXml(columns, isRuled),
    parts.hasTitlePage && '<w:titlePg/>',
    '</w:sectPr>',
  ]
    .filter(Boolean)
    .join('');
}

const columnsXml = (columns: PageSection['columns'], isRuled: boolean) =>
  `<w:cols w:num="${columns.length}" w:equalWidth="0"${isRuled ? ' w:sep="1"' : ''}>${columns
    .map(({ left, right }, at) => {
      const next = columns[at + 1];
      return `<w:col w:w="${twips(right - left)}"${next ? ` w:space="${twips(next.left - right)}"` : ''}/>`;
    })
    .join('')}</w:cols>`;

/** A double rule to the left of the text, a single one to its right, and a number for each line. */
const LEGAL =
  '<w:pgBorders w:offsetFrom="text"><w:left w:val="double" w:sz="6" w:space="24" w:color="000000"/>' +
  '<w:right w:val="single" w:sz="6" w:space="12" w:color="000000"/></w:pgBorders>' +
  '<w:lnNumType w:countBy="1" w:distance="360" w:restart="newPage"/>';
