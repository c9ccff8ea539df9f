import { asciiUrl, isSafeUrl } from '../../links/addresses';
import type { ElementId } from '../pages/exportPage';
import type { ParagraphBlock, StyledRun } from '../structure/exportStructure';
import type { RtfTables } from './rtfTables';
import { halfPoints, rtfEscape } from './rtfText';

const LINK_COLOR = '0563C1';

/** Sets back all properties. What has another size than 12 points ends with a mark of that size too, or its line is too high. */
export const plainParagraph = (size: number) =>
  halfPoints(size) === 24 ? '\\pard\\plain' : `\\pard\\plain\\fs${halfPoints(size)}`;

export function runRtf(tables: RtfTables, run: StyledRun, size: number, isLink = false): string {
  const color = tables.color(isLink ? LINK_COLOR : run.color);
  const look = [
    `\\f${tables.font(run.font)}\\fs${halfPoints(size)}`,
    run.bold && '\\b',
    run.italic && '\\i',
    color > 0 && `\\cf${color}`,
    isLink && '\\ul',
  ];
  return `{${look.filter(Boolean).join('')} ${rtfEscape(run.text)}}`;
}

export function paragraphRtf(
  tables: RtfTables,
  paragraph: ParagraphBlock,
  numberOf: (list: ElementId) => number,
): string {
  const { size, columnBreak, link } = paragraph;
  const address = link && isSafeUrl(link) ? asciiUrl(link) : undefined;
  const runs = paragraph.runs.map(run => runRtf(tables, run, size, Boolean(address))).join('');
  const body = address ? `{\\field{\\*\\fldinst{HYPERLINK "${address}"}}{\\fldrslt{${runs}}}}` : runs;
  return [
    plainParagraph(size),
    properties(tables, paragraph),
    columnBreak ? '\\column ' : ' ',
    listMark(paragraph, numberOf),
    body,
    '\\par',
  ].join('');
}

function properties(tables: RtfTables, { size, role, shade, box, ruleAbove, ruleBelow }: ParagraphBlock): string {
  const border = (side: string, color: string | undefined) =>
    color ? `\\${side}\\brdrs\\brdrw10\\brsp40\\brdrcf${tables.color(color)}` : '';
  return [
    `\\sa${Math.round(6 * size)}`,
    role?.startsWith('h') ? `\\outlinelevel${Number(role[1]) - 1}` : '',
    role === 'li' || role === 'ol' ? '\\fi-360\\li720' : '',
    shade ? `\\cbpat${tables.color(shade)}` : '',
    box ? border('box', box) : border('brdrt', ruleAbove) + border('brdrb', ruleBelow),
  ].join('');
}

function listMark({ role, list, size }: ParagraphBlock, numberOf: (list: ElementId) => number): string {
  const look = `\\fs${halfPoints(size)}`;
  if (role === 'li') return `{${look}\\bullet}\\tab `;
  return role === 'ol' && list !== undefined ? `{${look} ${numberOf(list)}.}\\tab ` : '';
}
