// The sections of a document, each with headers, footers and page numbers of its own. `order` is that of its page ids.
import type { AdvancedExtras, ExtraBands, SectionBands } from './advancedExtras';

/** What stands at the top and the bottom of a page. */
export interface PageBands {
  bands: ExtraBands | null;
  page: number;
  pages: number;
  section: number;
}

/** The positions at which sections begin. */
export function sectionStarts(order: readonly string[], { pages }: Pick<AdvancedExtras, 'pages'>): number[] {
  const first = new Set(pages.flatMap(({ id, section }) => (section ? id : [])));
  return [0, ...order.flatMap((id, index) => (index > 0 && first.has(id) ? index : []))];
}

export const sectionOf = (starts: readonly number[], position: number) =>
  Math.max(
    0,
    starts.findLastIndex(start => start <= position),
  );

export function pageBands(extras: AdvancedExtras, order: readonly string[]): PageBands[] {
  const starts = sectionStarts(order, extras);
  const own = starts.map((start, section) => (section ? extras.sectionBands?.[order[start] ?? ''] : undefined));
  const bands: (ExtraBands | null)[] = [];
  for (const [section, set] of own.entries())
    bands.push(section === 0 ? extras.bands : set ? set.bands : (bands[section - 1] ?? null));
  const runs = starts.filter((_, section) => section === 0 || own[section]?.restart);
  return order.map((_, position) => {
    const section = sectionOf(starts, position);
    const run = sectionOf(runs, position);
    const [from = 0, to = order.length] = [runs[run], runs[run + 1]];
    return { bands: bands[section] ?? null, page: position - from + 1, pages: to - from, section };
  });
}

/**
 * Null is the whole document. For a later section, undefined bands are those of the section before: followed from then
 * on, or copied when its pages are numbered from 1.
 */
export function setSectionBands(
  extras: AdvancedExtras,
  order: readonly string[],
  section: number | null,
  bands: ExtraBands | null | undefined,
  restart = false,
): AdvancedExtras {
  const { sectionBands = {}, ...rest } = extras;
  if (section === null) return { ...rest, bands: bands ?? null };
  if (section === 0) return { ...extras, bands: bands ?? null };
  const start = sectionStarts(order, extras)[section];
  const first = start === undefined ? undefined : order[start];
  if (start === undefined || !first) return extras;
  const { [first]: _, ...others } = sectionBands;
  const before = () => pageBands(extras, order)[start - 1]?.bands ?? null;
  const set: SectionBands = { bands: bands === undefined ? before() : bands, ...(restart && { restart }) };
  const all = bands === undefined && !restart ? others : { ...others, [first]: set };
  return { ...rest, ...(Object.keys(all).length > 0 && { sectionBands: all }) };
}

export const bandText = (template: string, page: number, pages: number) =>
  template.replaceAll('{page}', String(page)).replaceAll('{pages}', String(pages));
