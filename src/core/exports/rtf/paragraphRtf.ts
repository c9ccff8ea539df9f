import { twips } from '../../officePackages/officeUnits';
import type { Alignment, ParagraphBlock, TextPlace } from '../structure/exportStructure';
import type { ItemNumbers } from '../structure/itemNumbers';
import { runsRtf } from './rtfRuns';
import type { RtfTables } from './rtfTables';
import { halfPoints } from './rtfText';

/** Where the format asks for a paragraph and the page has none: it takes no room. */
export const emptyRtfParagraph = (startsPage = false, end = '\\par', height = 1) =>
  `\\pard\\plain\\fs2\\sl-${Math.max(20, twips(height))}${startsPage ? '\\pagebb' : ''}${end}`;

const ALIGNMENTS: Readonly<Record<Alignment, string>> = { center: '\\qc', right: '\\qr', justify: '\\qj' };

export const alignmentRtf = (align: Alignment | undefined) => (align ? ALIGNMENTS[align] : '');

export const placeRtf = ({ align, indent = 0, indentRight = 0, firstLine = 0 }: TextPlace) =>
  alignmentRtf(align) +
  [
    ['li', indent],
    ['ri', indentRight],
    ['fi', firstLine],
  ]
    .map(([word, points]) => (points ? `\\${word}${twips(Number(points))}` : ''))
    .join('');

interface ParagraphPlace {
  numberOf: ItemNumbers;
  /** Of the text, in twips. */
  width: number;
  startsPage: boolean;
}

export function paragraphRtf(
  tables: RtfTables,
  block: ParagraphBlock,
  { numberOf, width, startsPage }: ParagraphPlace,
): string {
  const { runs, size, role, space = 0, spaceBelow = 0, shade, leader, columnBreak, tabs = [] } = block;
  return [
    tables.paragraph(size),
    startsPage ? '\\pagebb' : '',
    space > 0 ? `\\sb${twips(space)}` : '',
    spaceBelow > 0 ? `\\sa${twips(spaceBelow)}` : '',
    placeRtf(block),
    role?.startsWith('h') ? `\\outlinelevel${Number(role[1]) - 1}` : '',
    ...tabs.map(({ at, ends }) => `${ends ? '\\tqr' : ''}\\tx${twips(at)}`),
    leader ? `\\tqr\\tldot\\tx${width}` : '',
    shade ? `\\cbpat${tables.color(shade)}` : '',
    bordersRtf(tables, block),
    columnBreak ? '\\column ' : ' ',
    listMark(block, numberOf),
    runsRtf(tables, runs, size),
    '\\par',
  ].join('');
}

function bordersRtf(tables: RtfTables, { box, ruleAbove, ruleBelow }: ParagraphBlock): string {
  const border = (side: string, color: string | undefined) =>
    color ? `\\${side}\\brdrs\\brdrw10\\brsp40\\brdrcf${tables.color(color)}` : '';
  return box ? border('box', box) : border('brdrt', ruleAbove) + border('brdrb', ruleBelow);
}

function listMark(block: ParagraphBlock, numberOf: ItemNumbers): string {
  const look = `\\fs${halfPoints(block.size)}`;
  if (block.role === 'li') return `{${look}\\bullet}\\tab `;
  const number = numberOf(block);
  return number === undefined ? '' : `{${look} ${number}.}\\tab `;
}
