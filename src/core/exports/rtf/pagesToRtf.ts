import { joinBytes } from '../../../shared/joinBytes';
import { twips } from '../../officePackages/officeUnits';
import { latin1Bytes } from '../../pdf/strings';
import type { ExportStructure, MarginLine } from '../structure/exportStructure';
import { SINGLE } from '../structure/places/lineRoom';
import { type PageSection, roomIn, sectionsOf } from '../structure/sections';
import { floatingImageRtf, imageRtf, textBoxRtf } from './imageRtf';
import { emptyLook, paragraphRtf, placeRtf } from './paragraphRtf';
import { runsRtf } from './rtfRuns';
import { A4, RtfTables } from './rtfTables';
import { tableRtf } from './tableRtf';

/** The whole document with its looks, for WordPerfect, Word and LibreOffice. */
export function pagesToRtf(structure: ExportStructure, title: string): Uint8Array<ArrayBuffer> {
  const tables = new RtfTables(structure);
  const sections = sectionsOf(structure);
  const [first] = sections;
  const width = first ? twips(first.width - first.margins.left - first.margins.right) : 0;
  const pictures = structure.headerPictures.map(({ image, pageHeight }) =>
    floatingImageRtf(image, pageHeight, { text: 'beside' }),
  );
  const marginsOf = ({ header, footer }: PageSection) => [
    ...(structure.header.length || pictures.length ? marginGroup(tables, 'header', header, { width, pictures }) : []),
    ...(structure.footer.length ? marginGroup(tables, 'footer', footer, { width }) : []),
  ];
  const body = sections.flatMap((section, index) => [
    lines(sectionStart(section, structure, index === 0)),
    ...marginsOf(section),
    ...sectionBody(tables, section),
    // A section ends with a paragraph of its own.
    ...(index < sections.length - 1 ? [lines(`${emptyLook()}\\sect`)] : []),
  ]);
  if (!sections.length) body.push(lines(EMPTY));
  const paper = first ? ([paperSide(first.width), paperSide(first.height)] as const) : A4;
  return joinBytes([latin1Bytes(tables.head(title, ...paper)), ...body, lines('}')]);
}

const EMPTY = `${emptyLook()}\\par`;

const lines = (...rtf: string[]) => latin1Bytes(rtf.map(line => `\r\n${line}`).join(''));

/** Word knows no larger paper. */
const paperSide = (points: number) => Math.min(31680, twips(points));

function sectionStart(
  { width, height, columns, isRuled, isBelow, margins }: PageSection,
  { headerTop, footerBottom, firstPage, hasTitlePage }: ExportStructure,
  isFirst: boolean,
): string {
  const { left, right, top, bottom } = margins;
  return [
    `\\sectd${isBelow ? '\\sbknone' : '\\sbkpage'}\\pgwsxn${paperSide(width)}\\pghsxn${paperSide(height)}`,
    width > height ? '\\lndscpsxn' : '',
    `\\marglsxn${twips(left)}\\margrsxn${twips(right)}\\margtsxn${twips(top)}\\margbsxn${twips(bottom)}`,
    `\\headery${twips(headerTop)}\\footery${twips(footerBottom)}`,
    !isFirst || firstPage === 1 ? '' : `\\pgnrestart\\pgnstarts${Math.max(0, firstPage)}`,
    isFirst && hasTitlePage ? '\\titlepg' : '',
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

function sectionBody(tables: RtfTables, section: PageSection): Uint8Array[] {
  const room = roomIn(section);
  const width = twips(room.width);
  const body: Uint8Array[] = [];
  let endsWithTable = false;
  section.pages.forEach(({ items, flowsOn, isBelow, height }, index) => {
    let startsPage = index > 0 && !flowsOn && !isBelow;
    let pictures: Uint8Array[] = [];
    const add = (look: string, text: string) => {
      body.push(lines(look), ...pictures, latin1Bytes(text));
      pictures = [];
      startsPage = false;
    };
    for (const item of items) {
      if (item.kind === 'image' && item.place.text) {
        pictures.push(floatingImageRtf(item.image, height, item.place));
        continue;
      }
      if (item.kind === 'box') {
        const { box, place } = item;
        const width = twips(box.rect[2] - box.rect[0] - 2 * box.padding);
        const paragraphs = box.paragraphs.map(block =>
          paragraphRtf(tables, block, { width, startsPage: false }).join(''),
        );
        pictures.push(textBoxRtf(box, paragraphs.join(''), { pageHeight: height, place }));
        continue;
      }
      if (item.kind === 'image') {
        body.push(imageRtf(item.image, { room, startsPage, place: item.place, pictures }));
        pictures = [];
      } else if (item.kind === 'text') {
        for (const block of item.paragraphs) add(...paragraphRtf(tables, block, { width, startsPage }));
      } else {
        const { space = 0 } = item.table;
        // Tables that touch would be one, and a break before one would be in its first cell.
        if (startsPage || endsWithTable || space || pictures.length) add(emptyLook(startsPage, space), '\\par');
        body.push(lines(...tableRtf(tables, item.table)));
      }
      endsWithTable = item.kind === 'table';
      startsPage = false;
    }
    if (pictures.length || !items.length) {
      add(emptyLook(startsPage), '\\par');
      endsWithTable = false;
    }
  });
  if (endsWithTable) body.push(lines(EMPTY));
  return body;
}

/** What stands above or below the text of all pages. `width` is that of the text, in twips. */
function marginGroup(
  tables: RtfTables,
  name: string,
  texts: readonly MarginLine[],
  { width, pictures = [] }: { width: number; pictures?: readonly Uint8Array[] },
): Uint8Array[] {
  const [first = [emptyLook(), '\\par'], ...others] = texts.map(text => marginRtf(tables, text, width));
  const rest = others.map(paragraph => lines(paragraph.join('')));
  return [lines(`{\\${name}${first[0]}`), ...pictures, latin1Bytes(first[1]), ...rest, latin1Bytes('}')];
}

const FIELDS = { page: 'PAGE', pages: 'NUMPAGES' };

function marginRtf(tables: RtfTables, line: MarginLine, width: number): [look: string, text: string] {
  const { parts, size, color, font, bold, italic, spacing } = line;
  const run = (text: string) => ({ text, font, color, bold, italic, spacing });
  const text = parts.map(part =>
    typeof part === 'string'
      ? runsRtf(tables, [run(part)], size)
      : `{\\field{\\*\\fldinst ${FIELDS[part.field]}}{\\fldrslt ${runsRtf(tables, [run('1')], size)}}}`,
  );
  const hasTabs = parts.some(part => typeof part === 'string' && part.includes('\t'));
  const tabs = hasTabs ? `\\tqc\\tx${Math.round(width / 2)}\\tqr\\tx${width}` : '';
  const start = tables.paragraph({ runs: [run('1')], size, pitch: SINGLE });
  return [`${start}${tabs}${placeRtf(line)} `, `${text.join('')}\\par`];
}
