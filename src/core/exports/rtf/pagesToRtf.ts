import { joinBytes } from '../../../shared/joinBytes';
import { twips } from '../../officePackages/officeUnits';
import { latin1Bytes } from '../../pdf/strings';
import type { ExportStructure, MarginLine } from '../structure/exportStructure';
import { type ItemNumbers, itemNumbers } from '../structure/itemNumbers';
import { type PageSection, roomIn, sectionsOf } from '../structure/sections';
import { imageRtf } from './imageRtf';
import { alignmentRtf, emptyRtfParagraph, paragraphRtf } from './paragraphRtf';
import { A4, RtfTables } from './rtfTables';
import { halfPoints, rtfEscape } from './rtfText';
import { tableRtf } from './tableRtf';

/** The whole document with its looks, for WordPerfect, Word and LibreOffice. */
export function pagesToRtf(structure: ExportStructure, title: string): Uint8Array<ArrayBuffer> {
  const tables = new RtfTables(structure.pitch);
  const numberOf = itemNumbers();
  const sections = sectionsOf(structure);
  const [first] = sections;
  const textWidth = first ? twips(first.width - first.margins.left - first.margins.right) : 0;
  const margins = (['header', 'footer'] as const).map(name => marginGroup(name, structure[name], textWidth)).join('');
  const body = sections.flatMap((section, index) => [
    lines(`${sectionStart(section, index ? 1 : structure.firstPage)}${margins}`),
    ...sectionBody(tables, section, numberOf),
    // A section ends with a paragraph of its own.
    ...(index < sections.length - 1 ? [lines(emptyRtfParagraph(false, '\\sect'))] : []),
  ]);
  if (!sections.length) body.push(lines(emptyRtfParagraph()));
  const [width, height] = first ? [paperSide(first.width), paperSide(first.height)] : A4;
  return joinBytes([latin1Bytes(tables.head(title, width, height)), ...body, lines('}')]);
}

const lines = (...rtf: string[]) => latin1Bytes(rtf.map(line => `\r\n${line}`).join(''));

/** Word knows no larger paper. */
const paperSide = (points: number) => Math.min(31680, twips(points));

function sectionStart({ width, height, columns, isRuled, isBelow, margins }: PageSection, firstPage: number): string {
  const { left, right, top, bottom } = margins;
  return [
    `\\sectd${isBelow ? '\\sbknone' : '\\sbkpage'}\\pgwsxn${paperSide(width)}\\pghsxn${paperSide(height)}`,
    width > height ? '\\lndscpsxn' : '',
    `\\marglsxn${twips(left)}\\margrsxn${twips(right)}\\margtsxn${twips(top)}\\margbsxn${twips(bottom)}`,
    `\\headery${twips(Math.min(top / 2, 36))}\\footery${twips(Math.min(bottom / 2, 36))}`,
    firstPage === 1 ? '' : `\\pgnrestart\\pgnstarts${Math.max(0, firstPage)}`,
    columns.length > 1 ? columnsRtf(columns) : '',
    isRuled ? '\\linebetcol' : '',
  ].join('');
}

const columnsRtf = (columns: PageSection['columns']) =>
  `\\cols${columns.length}${columns
    .map(({ left, right }, at) => {
      const next = columns[at + 1];
      return `\\colno${at + 1}\\colw${twips(right - left)}${next ? `\\colsr${twips(next.left - right)}` : ''}`;
    })
    .join('')}`;

function sectionBody(tables: RtfTables, section: PageSection, numberOf: ItemNumbers): Uint8Array[] {
  const room = roomIn(section);
  const textWidth = twips(room.width);
  return section.pages.flatMap(({ items, flowsOn, isBelow }, index) => {
    const startsPage = index > 0 && !flowsOn && !isBelow;
    if (!items.length) return [lines(emptyRtfParagraph(startsPage))];
    return items.map((item, at) => {
      const isFirst = startsPage && at === 0;
      if (item.kind === 'image') return imageRtf(item.image, room, isFirst);
      if (item.kind === 'text') {
        const { paragraphs } = item;
        return lines(
          ...paragraphs.map((block, place) =>
            paragraphRtf(tables, block, { numberOf, width: textWidth, startsPage: isFirst && place === 0 }),
          ),
        );
      }
      // Tables that touch would be one, and a break after one would be in its last cell.
      const { space = 0 } = item.table;
      const start = isFirst || space ? [emptyRtfParagraph(isFirst, '\\par', space)] : [];
      return lines(...start, ...tableRtf(tables, item.table), emptyRtfParagraph());
    });
  });
}

const marginGroup = (name: string, texts: readonly MarginLine[], width: number) =>
  texts.length ? `\r\n{\\${name} ${texts.map(text => marginRtf(text, width)).join('\r\n')}}` : '';

const FIELDS = { page: 'PAGE', pages: 'NUMPAGES' };

function marginRtf({ parts, size, align }: MarginLine, width: number): string {
  const text = parts.map(part =>
    typeof part === 'string' ? rtfEscape(part) : `{\\field{\\*\\fldinst ${FIELDS[part.field]}}{\\fldrslt 1}}`,
  );
  const place = align ? alignmentRtf(align) : `\\tqc\\tx${Math.round(width / 2)}\\tqr\\tx${width}`;
  return `\\pard\\plain${place}{\\f0\\fs${halfPoints(size)} ${text.join('')}}\\par`;
}
