import { groupBy } from '../../../shared/groupBy';
import type { PDFRef } from '../../pdf/pdflib';
import { zoneBounds } from '../zones/readingZones';
import { groupBlocks, type TagBlock, type TextSizes } from './groupBlocks';
import type { MarkedPage } from './markedItem';
import type { PageElements } from './pageElements';
import { tableOfContents, zoneElement } from './zoneElement';

/** Zones in their order; what lies in none comes before the first one below it. */
export function contentElements(
  page: PageElements,
  { zones, items, isContents }: Pick<MarkedPage, 'zones' | 'items' | 'isContents'>,
  { body, headings }: TextSizes,
): PDFRef[] {
  const byZone = groupBy(items, item => item.zone);
  const blocks = groupBlocks(byZone.get(undefined) ?? [], body, headings);
  const elements: PDFRef[] = [];
  let written = 0;
  const writeBlocks = (limit: number) => {
    for (let next = blocks[written]; next && topOf(next) > limit; next = blocks[++written])
      elements.push(blockElement(page, next));
  };
  for (const [rank, zone] of zones.entries()) {
    const held = byZone.get(rank);
    if (!held) continue;
    writeBlocks(zoneBounds(zone)[3]);
    const isTableOfContents = isContents && zone.type === 'Table';
    elements.push(isTableOfContents ? tableOfContents(page, zone, held) : zoneElement(page, zone, held, body));
  }
  writeBlocks(-Infinity);
  return elements;
}

const topOf = ({ items }: TagBlock) =>
  items.reduce((top, { bbox, y, size }) => Math.max(top, bbox?.[3] ?? y + size), -Infinity);

function blockElement(page: PageElements, { type, items }: TagBlock): PDFRef {
  const { top, report } = page.tree;
  const [first] = items;
  if (type === 'Figure' && first) return page.figure(top, first);
  report[type === 'P' ? 'paragraphs' : 'headings']++;
  const role = type === 'P' ? type : page.heading(Number(type[1]));
  return page.element(role, top, ref => page.content(items, ref)).ref;
}
