import { twips } from '../../officePackages/officeUnits';
import type { Alignment, ParagraphBlock, TextPlace } from '../structure/exportStructure';
import { bulletOf } from '../structure/itemNumbers';
import { bordersOf } from '../structure/places/borders';
import { runsRtf } from './rtfRuns';
import type { RtfTables } from './rtfTables';

/** How a paragraph looks where the format asks for one and the page has none: it takes no room that isn't there. */
export const emptyLook = (startsPage = false, height = 1) =>
  `\\pard\\plain\\fs2\\sl-${Math.max(20, twips(height))}${startsPage ? '\\pagebb' : ''}`;

const ALIGNMENTS: Readonly<Record<Alignment, string>> = { center: '\\qc', right: '\\qr', justify: '\\qj' };

const alignmentRtf = (align: Alignment | undefined) => (align ? ALIGNMENTS[align] : '');

/** Where a text stands, and the room around it. */
export const placeRtf = ({
  align,
  indent = 0,
  indentRight = 0,
  firstLine = 0,
  space = 0,
  spaceBelow = 0,
}: TextPlace & Pick<ParagraphBlock, 'space' | 'spaceBelow'>) =>
  alignmentRtf(align) +
  [
    ['sb', Math.max(0, space)],
    ['sa', Math.max(0, spaceBelow)],
    ['li', indent],
    ['ri', indentRight],
    ['fi', firstLine],
  ]
    .map(([word, points]) => (points ? `\\${word}${twips(Number(points))}` : ''))
    .join('');

interface ParagraphPlace {
  /** Of the text, in twips. */
  width: number;
  startsPage: boolean;
}

/** How a paragraph looks, and what it says: pictures that have their place beside it stand between the two. */
export function paragraphRtf(
  tables: RtfTables,
  block: ParagraphBlock,
  { width, startsPage }: ParagraphPlace,
): [look: string, text: string] {
  const { runs, size, role, shade, leader, columnBreak, tabs = [] } = block;
  const look = [
    tables.paragraph(block),
    startsPage ? '\\pagebb' : '',
    placeRtf(block),
    role?.startsWith('h') ? `\\outlinelevel${Number(role[1]) - 1}` : '',
    ...tabs.map(({ at, ends }) => `${ends ? '\\tqr' : ''}\\tx${twips(at)}`),
    leader ? `\\tqr\\tldot\\tx${width}` : '',
    shade ? `\\cbpat${tables.color(shade)}` : '',
    bordersRtf(tables, block),
  ];
  const text = `${listMark(tables, block)}${runsRtf(tables, runs, size)}\\par`;
  return [`${look.join('')}${columnBreak ? '\\column ' : ' '}`, text];
}

const bordersRtf = (tables: RtfTables, block: ParagraphBlock) =>
  bordersOf(block)
    .map(
      ({ side, color, distance }) =>
        `\\brdr${side[0]}\\brdrs\\brdrw10\\brsp${twips(distance)}\\brdrcf${tables.color(color)}`,
    )
    .join('');

/** Its tab leads to where the text of the item begins. */
function listMark(tables: RtfTables, { runs, size, role, level, label }: ParagraphBlock): string {
  const text = role === 'li' ? bulletOf(level) : label;
  return text ? `${runsRtf(tables, [{ text, font: runs[0]?.font }], size)}\\tab ` : '';
}
