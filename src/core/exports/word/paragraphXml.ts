import { twips } from '../../officePackages/officeUnits';
import type { HexColor } from '../pages/exportPage';
import type { ParagraphBlock } from '../structure/exportStructure';
import { runsXml } from './runXml';
import type { WordFile } from './wordFile';
import { styleOf } from './wordLooks';

export const BULLETS = 1;

/** `room` is the width of the text, in points. */
export function paragraphXml(block: ParagraphBlock, file: WordFile, room: number, startsPage: boolean): string {
  const { runs, size, role, shade, columnBreak, align, leader, space = 0, spaceBelow = 0 } = block;
  const style = styleOf(block);
  const look = file.lookOf(style);
  const text = runsXml(runs, size, look, file);
  const { number = 0, level = 0 } =
    role === 'li' ? { number: BULLETS, level: block.level } : role === 'ol' ? file.numberingOf(block) : {};
  const properties = [
    style !== 'Normal' && `<w:pStyle w:val="${style}"/>`,
    startsPage && '<w:pageBreakBefore/>',
    number && `<w:numPr><w:ilvl w:val="${level}"/><w:numId w:val="${number}"/></w:numPr>`,
    bordersXml(block),
    shade && shadeXml(shade),
    leader && `<w:tabs><w:tab w:val="right" w:leader="dot" w:pos="${twips(room)}"/></w:tabs>`,
    space + spaceBelow > 1 && `<w:spacing w:before="${twips(space)}" w:after="${twips(spaceBelow)}"/>`,
    align && `<w:jc w:val="${align === 'justify' ? 'both' : align}"/>`,
  ];
  return `<w:p><w:pPr>${properties.filter(Boolean).join('')}</w:pPr>${
    columnBreak ? '<w:r><w:br w:type="column"/></w:r>' : ''
  }${text}</w:p>`;
}

export const shadeXml = (color: HexColor) => `<w:shd w:val="clear" w:color="auto" w:fill="${color}"/>`;

function bordersXml({ box, ruleAbove, ruleBelow }: ParagraphBlock) {
  const sides = { top: box ?? ruleAbove, left: box, bottom: box ?? ruleBelow, right: box };
  const borders = Object.entries(sides).flatMap(([side, color]) =>
    color ? [`<w:${side} w:val="single" w:sz="6" w:space="2" w:color="${color}"/>`] : [],
  );
  return borders.length > 0 && `<w:pBdr>${borders.join('')}</w:pBdr>`;
}

/** Where the format asks for a paragraph and the page has none: it takes no room, and no number of a line. */
export const emptyParagraph = (startsPage = false) =>
  `<w:p><w:pPr>${startsPage ? '<w:pageBreakBefore/>' : ''}<w:suppressLineNumbers/>` +
  '<w:spacing w:before="0" w:after="0" w:line="20" w:lineRule="exact"/><w:rPr><w:sz w:val="2"/></w:rPr></w:pPr></w:p>';
