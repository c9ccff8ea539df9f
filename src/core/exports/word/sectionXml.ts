import { twips } from '../../officePackages/officeUnits';
import type { PageSection } from '../structure/sections';

interface SectionParts {
  margins: readonly { type: 'header' | 'footer'; relation: string }[];
  legal: boolean;
  firstPage: number;
}

/** The order of these elements is part of the format. */
export function sectionXml(
  { width, height, columns, gap, isBelow, margins }: PageSection,
  parts: SectionParts,
): string {
  const { left, right, top, bottom } = margins;
  return [
    '<w:sectPr>',
    ...parts.margins.map(({ type, relation }) => `<w:${type}Reference w:type="default" r:id="${relation}"/>`),
    isBelow && '<w:type w:val="continuous"/>',
    `<w:pgSz w:w="${twips(width)}" w:h="${twips(height)}"${width > height ? ' w:orient="landscape"' : ''}/>`,
    `<w:pgMar w:top="${twips(top)}" w:right="${twips(right)}" w:bottom="${twips(bottom)}" w:left="${twips(left)}"`,
    ` w:header="${twips(Math.min(top / 2, 36))}" w:footer="${twips(Math.min(bottom / 2, 36))}" w:gutter="0"/>`,
    parts.legal && LEGAL,
    parts.firstPage !== 1 && `<w:pgNumType w:start="${Math.max(0, parts.firstPage)}"/>`,
    columns > 1 && `<w:cols w:num="${columns}" w:space="${twips(gap)}"/>`,
    '</w:sectPr>',
  ]
    .filter(Boolean)
    .join('');
}

/** A double rule to the left of the text, a single one to its right, and a number for each line. */
const LEGAL =
  '<w:pgBorders w:offsetFrom="text"><w:left w:val="double" w:sz="6" w:space="24" w:color="000000"/>' +
  '<w:right w:val="single" w:sz="6" w:space="12" w:color="000000"/></w:pgBorders>' +
  '<w:lnNumType w:countBy="1" w:distance="360" w:restart="newPage"/>';
