import type { HeaderFooterBands, HeaderFooterSection, HeaderFooterSettings, HeaderFooterTexts } from './headerFooter';
import { firstPageOf } from './pageRange';

/** The sections in the order of their pages, which is the one that their indexes count in. */
export const sectionsOf = ({ sections = [] }: HeaderFooterSettings): HeaderFooterSection[] =>
  sections.toSorted((a, b) => a.start - b.start);

/** -1 for a page before the first section. */
export const sectionIndexOf = (settings: HeaderFooterSettings, page: number) =>
  sectionsOf(settings).findLastIndex(section => section.start <= page);

/** Whose texts a section shows: its own, those of the nearest unlinked section before it, or those of the settings. */
export const sectionSource = (settings: HeaderFooterSettings, index: number): HeaderFooterTexts =>
  sectionsOf(settings).findLast((section, rank) => rank <= index && !section.linked) ?? settings;

/** The templates for a page. Whether the page carries any is for `inRange` to say. */
export function bandsFor(settings: HeaderFooterSettings, page: number, pageCount: number): HeaderFooterBands {
  const index = sectionIndexOf(settings, page);
  const { header, footer, firstPage, evenPages } = sectionSource(settings, index);
  // A linked section borrows its texts, but has a first page of its own.
  const start = sectionsOf(settings)[index]?.start;
  if (firstPage && page === firstPageOf(settings.range, pageCount, start)) return firstPage;
  if (evenPages && page % 2 === 0) return evenPages;
  return { header, footer };
}

/** What a section holds of its own. */
export const copyTexts = ({ header, footer, firstPage = null, evenPages = null }: HeaderFooterTexts) => ({
  header,
  footer,
  firstPage,
  evenPages,
});
