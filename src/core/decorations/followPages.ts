import { compact, unlessEmpty } from '../../shared/compact';
import type { DocumentExtras } from '../document/extras';
import type { Pages } from '../document/pageList';
import type { HeaderFooterSection, HeaderFooterSettings } from './headerFooter';
import { overlaysOf, withOverlays } from './overlays';
import { type PageRange, rangeOfSpans, type Span, spansOf } from './pageRange';
import { copyTexts, sectionIndexOf, sectionSource, sectionsOf } from './sections';

/** The numbers that the pages had: 0 for a new one. */
type FormerNumbers = readonly number[];

interface Document {
  pages: Pages;
  extras: DocumentExtras;
}

/**
 * The settings of a document whose list of pages has changed. They count pages, but mean those that the user saw: each
 * keeps its header, its watermark and its letterhead, wherever it has gone. A new page is like those around it. What the
 * change has set anew is right already.
 */
export function followPages({ pages: after, extras }: Document, { pages: before, extras: former }: Document) {
  if (before.length === 0 || after.length === 0) return extras;
  if (before.length === after.length && before.every(({ id }, index) => id === after[index]?.id)) return extras;
  const headerFooter = extras.headerFooter === former.headerFooter && extras.headerFooter;
  const watermark = extras.watermark === former.watermark && extras.watermark;
  const hasOverlays = extras.overlay === former.overlay && extras.overlays === former.overlays;
  const overlays = hasOverlays ? overlaysOf(extras) : [];
  if (!headerFooter && !watermark && overlays.length === 0) return extras;

  const numbers = new Map(before.map(({ id }, index) => [id, index + 1]));
  const known = new Set(before.map(({ replaces }) => replaces));
  const places = after.map(({ id, replaces = [] }) => {
    const heirOf = known.has(replaces) ? undefined : replaces.find(page => numbers.has(page.id));
    return numbers.get(id) ?? numbers.get(heirOf?.id ?? '') ?? 0;
  });
  const move = <Ranged extends { range: PageRange }>(item: Ranged, joins = true): Ranged[] => {
    const range = movedRange(item.range, places, before.length, joins);
    return range ? [{ ...item, range }] : [];
  };

  const moved = { ...extras };
  if (headerFooter) moved.headerFooter = move(withMovedSections(headerFooter, places, before.length))[0] ?? null;
  if (watermark) {
    const extra = watermark.extra?.flatMap(item => move(item));
    moved.watermark = move(extra ? { ...watermark, extra } : watermark)[0] ?? null;
  }
  // A template that goes on from page to page has none for a new one.
  return overlays.length === 0
    ? moved
    : withOverlays(
        moved,
        overlays.flatMap(item => move(item, !item.pageByPage)),
      );
}

/** Null when none of its pages is left. New pages join between two that the range takes, and at an open end. */
function movedRange(range: PageRange, former: FormerNumbers, count: number, joins: boolean): PageRange | null {
  const spans = spansOf(range);
  const isIn = (page: number) => spans.some(({ from, to }) => page >= from && (to <= 0 || page <= to));
  const isOpen = isIn(count + 1);
  if (joins && isOpen && spans.some(({ from, to }) => from <= 1 && to <= 0)) return range;

  const taken = former.map((page, index) => {
    if (page) return isIn(page);
    const previous = former.slice(0, index).findLast(Boolean);
    const next = former.slice(index).find(Boolean);
    return joins && !!previous && isIn(previous) && (next ? isIn(next) : isOpen);
  });
  const moved: Span[] = [];
  for (const [index, isTaken] of taken.entries()) {
    if (isTaken && !taken[index - 1]) moved.push({ from: index + 1, to: 0 });
    const last = moved.at(-1);
    if (last && !isTaken && taken[index - 1]) last.to = index;
  }
  const last = moved.at(-1);
  if (last && last.to === 0 && !isOpen) last.to = taken.length;
  return rangeOfSpans(moved, range.parity);
}

/** A section whose pages have parted begins again with each part, but has one first page. */
function withMovedSections(settings: HeaderFooterSettings, former: FormerNumbers, count: number): HeaderFooterSettings {
  const sections = sectionsOf(settings);
  // What comes before the first page, such as a table of contents, doesn't take its letterhead away from it.
  const first = former.findIndex(Boolean);
  const isLater = !!settings.firstPage && first > 0 && former[first] === 1;
  if (sections.length === 0 && !isLater) return settings;

  const moved: HeaderFooterSection[] = isLater ? [{ ...copyTexts(settings), start: first + 1 }] : [];
  const begun = new Set<number>();
  let page = former.find(Boolean) ?? 1;
  let [present, shown] = [-1, sectionSource(settings, -1)];
  for (const [index, number] of former.entries()) {
    page = number || page;
    const rank = sectionIndexOf(settings, page);
    if (rank !== present) {
      const [section, source] = [sections[rank], sectionSource(settings, rank)];
      const isSame = section && !begun.has(rank) && (!section.linked || source === shown);
      const texts = isSame ? section : { ...copyTexts(source), ...(begun.has(rank) && { firstPage: null }) };
      moved.push({ ...texts, start: index + 1 });
      [present, shown] = [rank, source];
    }
    begun.add(rank);
  }
  const later = sections.filter(({ start }) => start > count);
  moved.push(...later.map(section => ({ ...section, start: section.start + former.length - count })));
  const sectioned = { ...settings, sections: unlessEmpty(moved), ...(isLater && { firstPage: null }) };
  return compact(sectioned) as HeaderFooterSettings;
}
