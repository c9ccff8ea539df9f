import { twips } from '../../officePackages/officeUnits';
import { readsFromRight } from '../../text/lines/readingOrder';
import type { HexColor } from '../pages/exportPage';
import type { ParagraphBlock, StyledRun, TextPlace } from '../structure/exportStructure';
import { bordersOf } from '../structure/places/borders';
import { endXml, runsXml } from './runXml';
import type { WordFile } from './wordFile';
import { styleOf } from './wordLooks';

export const BULLETS = 1;

interface ParagraphPlace {
  /** The width of the text, in points. */
  room: number;
  startsPage: boolean;
  /** No page ends between it and the next one. */
  keepsNext: boolean;
  /** Pictures that have their place beside it. */
  pictures?: string;
}

export function paragraphXml(block: ParagraphBlock, file: WordFile, place: ParagraphPlace): string {
  const { runs, size, role, shade, leader, tabs = [] } = block;
  const { room, startsPage, keepsNext, pictures = '' } = place;
  const style = styleOf(block);
  const look = file.lookOf(style);
  const text = runsXml(runs, size, look, file);
  const { number = 0, level = 0 } =
    role === 'li'
      ? { number: BULLETS, level: block.level }
      : role === 'ol' && block.label
        ? file.numberingOf(block)
        : {};
  const properties = [
    style !== 'Normal' && `<w:pStyle w:val="${style}"/>`,
    keepsNext && '<w:keepNext/>',
    startsPage && '<w:pageBreakBefore/>',
    number && `<w:numPr><w:ilvl w:val="${level}"/><w:numId w:val="${number}"/></w:numPr>`,
    bordersXml(block),
    shade && shadeXml(shade),
    leader && `<w:tabs><w:tab w:val="right" w:leader="dot" w:pos="${twips(room)}"/></w:tabs>`,
    tabs.length > 0 &&
      `<w:tabs>${tabs.map(({ at, ends }) => `<w:tab w:val="${ends ? 'right' : 'left'}" w:pos="${twips(at)}"/>`).join('')}</w:tabs>`,
    directedPlaceXml(block, file.spacingFor(block)),
    endXml(runs, size, look),
  ];
  return `<w:p><w:pPr>${properties.filter(Boolean).join('')}</w:pPr>${pictures}${text}</w:p>`;
}

/** In Arabic and Hebrew, the format calls left where the text begins. */
export function directedPlaceXml(
  block: TextPlace & PlaceAbove & { runs: readonly StyledRun[] },
  line?: number,
): string {
  if (!readsFromRight(block.runs.map(({ text }) => text).join(''))) return placeXml(block, line);
  const { align, indentRight = 0, firstLine: _, ...place } = block;
  const isKept = align === 'justify' || align === 'center';
  return `<w:bidi/>${placeXml({ ...place, ...(isKept && { align }), indent: indentRight, indentRight: 0 }, line)}`;
}

/** Where a text stands, in the order that the format wants. `line` is the distance of its lines, where it has one of its own. */
export function placeXml(
  { align, indent = 0, indentRight = 0, firstLine = 0, space = 0, spaceBelow = 0 }: TextPlace & PlaceAbove,
  line: number | undefined,
): string {
  const spacing = [
    space > 0 && ` w:before="${twips(space)}"`,
    spaceBelow > 0 && ` w:after="${twips(spaceBelow)}"`,
    line && ` w:line="${line}" w:lineRule="auto"`,
  ].filter(Boolean);
  const indents = [
    indent && ` w:left="${twips(indent)}"`,
    indentRight && ` w:right="${twips(indentRight)}"`,
    firstLine > 0 && ` w:firstLine="${twips(firstLine)}"`,
    firstLine < 0 && ` w:hanging="${twips(-firstLine)}"`,
  ].filter(Boolean);
  return [
    spacing.length > 0 && `<w:spacing${spacing.join('')}/>`,
    indents.length > 0 && `<w:ind${indents.join('')}/>`,
    align && `<w:jc w:val="${align === 'justify' ? 'both' : align}"/>`,
  ]
    .filter(Boolean)
    .join('');
}

type PlaceAbove = Pick<ParagraphBlock, 'space' | 'spaceBelow'>;

export const shadeXml = (color: HexColor) => `<w:shd w:val="clear" w:color="auto" w:fill="${color}"/>`;

function bordersXml(block: ParagraphBlock) {
  const borders = bordersOf(block).map(
    ({ side, color, distance }) =>
      `<w:${side} w:val="single" w:sz="6" w:space="${Math.round(distance)}" w:color="${color}"/>`,
  );
  return borders.length > 0 && `<w:pBdr>${borders.join('')}</w:pBdr>`;
}

interface EmptyParagraph {
  startsPage?: boolean;
  /** In points. */
  height?: number;
  content?: string;
}

/** Where the format asks for a paragraph and the page has none: it takes no number of a line, and no room that isn't there. */
export const emptyParagraph = ({ startsPage = false, height = 1, content = '' }: EmptyParagraph = {}) =>
  `<w:p><w:pPr>${startsPage ? '<w:pageBreakBefore/>' : ''}<w:suppressLineNumbers/>` +
  `<w:spacing w:before="0" w:after="0" w:line="${Math.max(20, twips(height))}" w:lineRule="exact"/>` +
  `<w:rPr><w:sz w:val="2"/></w:rPr></w:pPr>${content}</w:p>`;
