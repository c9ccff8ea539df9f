import { twips } from '../../officePackages/officeUnits';
import { XML_HEADER } from '../../officePackages/officeXml';
import { WORD_NAMESPACES } from '../../officePackages/wordPackage';
import type { DocxPage } from '../pages/exportPage';
import { type PageSection, roomIn, sectionsOf } from '../structure/sections';
import { structureOf } from '../structure/structureOf';
import { imageXml } from './imageXml';
import { marginXml } from './marginXml';
import { emptyParagraph, paragraphXml } from './paragraphXml';
import { sectionXml } from './sectionXml';
import { styleSheet } from './styleSheet';
import { tableXml } from './tableXml';
import { WordFile } from './wordFile';
import { wordLooks } from './wordLooks';
import { numberingXml } from './wordNumbering';

export interface WordOptions {
  /** Numbered lines between the rules of a pleading. */
  legal?: boolean;
}

/** A Word file that can be edited as if it had been written there. */
export function pagesToDocx(
  pages: readonly DocxPage[],
  title: string,
  { legal = false }: WordOptions = {},
): Uint8Array {
  const structure = structureOf(pages);
  const looks = wordLooks(structure);
  const file = new WordFile(looks);
  file.addPart('styles', styleSheet(looks, structure.pitch));
  const sections = sectionsOf(structure);
  const [first] = sections;
  const width = first ? first.width - first.margins.left - first.margins.right : 0;
  const margins = (['header', 'footer'] as const).flatMap(type => {
    if (!structure[type].length) return [];
    const tag = type === 'header' ? 'w:hdr' : 'w:ftr';
    const content = `${XML_HEADER}<${tag} ${WORD_NAMESPACES}>${marginXml(structure[type], width)}</${tag}>`;
    return [{ type, relation: file.addPart(type, content) }];
  });

  const body = sections.map((section, index) => {
    const blocks = blocksOf(section, file);
    const properties = sectionXml(section, { margins, legal, firstPage: index ? 1 : structure.firstPage });
    if (index === sections.length - 1) return blocks.join('') + properties;
    // A section ends with its last paragraph.
    const last = blocks.pop() ?? emptyParagraph();
    return `${blocks.join('')}${last.replace('</w:pPr>', () => `${properties}</w:pPr>`)}`;
  });
  file.addPart('numbering', numberingXml(file.lists));
  return file.toFile(title, body.join('') || emptyParagraph());
}

/** Ends with a paragraph. */
function blocksOf(section: PageSection, file: WordFile): string[] {
  const room = roomIn(section);
  const blocks: string[] = [];
  let endsWithTable = false;
  section.pages.forEach(({ items, flowsOn, isBelow }, index) => {
    let startsPage = index > 0 && !flowsOn && !isBelow;
    for (const item of items) {
      if (item.kind === 'table') {
        // Tables that touch would be one.
        if (startsPage || endsWithTable) blocks.push(emptyParagraph(startsPage));
        blocks.push(tableXml(item.table, file, twips(room.width)));
      } else if (item.kind === 'image') {
        blocks.push(imageXml(item.image, file, room, startsPage));
      } else {
        for (const block of item.paragraphs) {
          blocks.push(paragraphXml(block, file, room.width, startsPage));
          startsPage = false;
        }
      }
      endsWithTable = item.kind === 'table';
      startsPage = false;
    }
  });
  if (endsWithTable || !blocks.length) blocks.push(emptyParagraph());
  return blocks;
}
