import { XML_HEADER } from '../../officePackages/officeXml';
import { SHAPE_NAMESPACES, WORD_NAMESPACES } from '../../officePackages/wordPackage';
import type { DocxPage } from '../pages/exportPage';
import { type PageSection, roomIn, sectionsOf } from '../structure/sections';
import { structureOf } from '../structure/structureOf';
import { anchoredImageXml, imageXml } from './imageXml';
import { marginXml } from './marginXml';
import { emptyParagraph, paragraphXml } from './paragraphXml';
import { sectionXml } from './sectionXml';
import { styleSheet } from './styleSheet';
import { tableXml } from './tableXml';
import { textBoxXml } from './textBoxXml';
import { WordFile } from './wordFile';
import { wordLanguage } from './wordLanguage';
import { wordLooks } from './wordLooks';
import { numberingXml } from './wordNumbering';

export interface WordOptions {
  /** Numbered lines between the rules of a pleading. */
  legal?: boolean;
  /** That the PDF names. */
  language?: string | undefined;
}

/** A Word file that can be edited as if it had been written there. */
export function pagesToDocx(
  pages: readonly DocxPage[],
  title: string,
  { legal = false, language }: WordOptions = {},
): Uint8Array {
  const structure = structureOf(pages);
  const looks = wordLooks(structure);
  const file = new WordFile(looks, structure);
  file.addPart('styles', styleSheet(looks, structure, wordLanguage(pages, language)));
  const sections = sectionsOf(structure);
  const [first] = sections;
  const width = first ? first.width - first.margins.left - first.margins.right : 0;
  const relations = new Map<string, string>();
  const marginsOf = (section: PageSection) =>
    (['header', 'footer'] as const).flatMap(type => {
      const pictures = type === 'header' ? structure.headerPictures : [];
      // A section without any would have those of the one before.
      if (!structure[type].length && !pictures.length) return [];
      const key = `${type} ${section[type].map(line => structure[type].indexOf(line))}`;
      const known = relations.get(key);
      if (known) return [{ type, relation: known }];
      const tag = type === 'header' ? 'w:hdr' : 'w:ftr';
      const floating = pictures.map(({ image, pageHeight }) =>
        anchoredImageXml(image, file, pageHeight, { text: 'beside' }),
      );
      const inner = marginXml(section[type], width, floating.join(''));
      const relation = file.addPart(type, `${XML_HEADER}<${tag} ${WORD_NAMESPACES}>${inner}</${tag}>`);
      relations.set(key, relation);
      return [{ type, relation }];
    });

  const body = sections.map((section, index) => {
    const blocks = blocksOf(section, file);
    const properties = sectionXml(section, {
      margins: marginsOf(section),
      legal,
      headerTop: structure.headerTop,
      footerBottom: structure.footerBottom,
      firstPage: index ? 1 : structure.firstPage,
      hasTitlePage: !index && !!structure.hasTitlePage,
      notes: file.noteNumbers,
    });
    if (index === sections.length - 1) return blocks.join('') + properties;
    // A section ends with its last paragraph.
    const last = blocks.pop() ?? emptyParagraph();
    return `${blocks.join('')}${last.replace('</w:pPr>', () => `${properties}</w:pPr>`)}`;
  });
  file.addPart('numbering', numberingXml(file.lists));
  file.finishNotes();
  return file.toFile(title, body.join('') || emptyParagraph(), SHAPE_NAMESPACES);
}

/** Of the width of the text: an address or a signature, which no page should part. */
const ASIDE = 0.35;

/** In a paragraph of its own: Word leaves the room above a text, and the number of an item, in the column before it. */
const COLUMN_BREAK = '<w:r><w:br w:type="column"/></w:r>';

/** Ends with a paragraph. */
function blocksOf(section: PageSection, file: WordFile): string[] {
  const room = roomIn(section);
  const blocks: string[] = [];
  let endsWithTable = false;
  section.pages.forEach(({ items, flowsOn, isBelow, height }, index) => {
    let startsPage = index > 0 && !flowsOn && !isBelow;
    let pictures = '';
    for (const item of items) {
      if (item.kind === 'table') {
        const { space = 0 } = item.table;
        // Tables that touch would be one.
        if (startsPage || endsWithTable || space || pictures) {
          blocks.push(emptyParagraph({ startsPage, height: space, content: pictures }));
          pictures = '';
        }
        blocks.push(tableXml(item.table, file));
      } else if (item.kind === 'image' && item.place.text) {
        pictures += anchoredImageXml(item.image, file, height, item.place);
        continue;
      } else if (item.kind === 'box') {
        const { box, place } = item;
        const width = box.rect[2] - box.rect[0] - 2 * box.padding;
        const inBox = { room: width, startsPage: false, keepsNext: false };
        const content = box.paragraphs.map(block => paragraphXml(block, file, inBox));
        pictures += textBoxXml(box, content.join(''), { pageHeight: height, place, number: file.nextBox() });
        continue;
      } else if (item.kind === 'image') {
        blocks.push(imageXml(item.image, file, { room, startsPage, place: item.place, pictures }));
        pictures = '';
      } else {
        for (const [at, block] of item.paragraphs.entries()) {
          if (block.columnBreak) {
            blocks.push(emptyParagraph({ startsPage, content: COLUMN_BREAK }));
            startsPage = false;
          }
          if (!block.runs.length) continue;
          const keepsNext = [block, item.paragraphs[at + 1]].every(each => (each?.indent ?? 0) > ASIDE * room.width);
          blocks.push(paragraphXml(block, file, { room: room.width, startsPage, keepsNext, pictures }));
          startsPage = false;
          pictures = '';
        }
      }
      endsWithTable = item.kind === 'table';
      startsPage = false;
    }
    if (pictures) blocks.push(emptyParagraph({ startsPage, content: pictures }));
    if (pictures) endsWithTable = false;
  });
  if (endsWithTable || !blocks.length) blocks.push(emptyParagraph());
  return blocks;
}
