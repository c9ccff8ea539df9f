// The redaction zones of the pages. A page keeps them in lists that go together index for index.
import { unlessEmpty } from '../../shared/compact';
import { changePage, changePages, type PageIds, type Pages } from '../document/pageList';
import type { PageRef } from '../document/pageRef';
import type { Rgb } from '../geometry/color';
import type { Rect } from '../geometry/geometry';
import type { StandardFamily } from '../pdfFonts/standardFonts';

/** How the covers of a document look. */
export interface RedactionStyle {
  fill: Rgb;
  /** For the zones that have none of their own. */
  text: string;
  textColor: Rgb;
  /** 0: fitted to the zone. */
  size: number;
  align: 'left' | 'center' | 'right';
  repeat: boolean;
  font?: { family: StandardFamily; bold?: boolean; italic?: boolean };
}

/** In what one zone differs from the document's style. */
export type RedactionLook = Partial<RedactionStyle> | null;

export interface RedactionNote {
  author: string;
  /** An ISO date, or empty. */
  created: string;
  subject?: string;
}

/** A mark that another program has placed and not applied. */
export interface ForeignRedaction {
  rects: readonly Rect[];
  text: string;
  look: RedactionLook;
  note: RedactionNote;
  /** Its rank in the page's /Annots. */
  index: number;
  /** Its `objectId`, by which the page's picture leaves it out. */
  annotationId?: string;
}

export interface Zone {
  rect: Rect;
  text: string;
  note?: RedactionNote;
  look?: RedactionLook;
  /** A comment there says what is to go. The page itself doesn’t: what it shows below stays. */
  onlyComments?: boolean;
}

const NO_NOTE: RedactionNote = { author: '', created: '' };

export const zonesOf = ({
  redactions,
  redactionTexts,
  redactionNotes,
  redactionLooks,
  redactionComments,
}: PageRef): Zone[] =>
  redactions.map((rect, index) => ({
    rect,
    text: redactionTexts?.[index] ?? '',
    note: redactionNotes && (redactionNotes[index] ?? NO_NOTE),
    look: redactionLooks?.[index],
    onlyComments: redactionComments?.[index] || undefined,
  }));

const listsOf = (zones: readonly Zone[]): Partial<PageRef> => ({
  redactions: zones.map(zone => zone.rect),
  redactionTexts: zones.some(zone => zone.text) ? zones.map(zone => zone.text) : undefined,
  redactionNotes: zones.some(zone => zone.note) ? zones.map(zone => zone.note ?? NO_NOTE) : undefined,
  redactionLooks: zones.some(zone => zone.look) ? zones.map(zone => zone.look ?? null) : undefined,
  redactionComments: zones.some(zone => zone.onlyComments) ? zones.map(zone => !!zone.onlyComments) : undefined,
});

/** After those that the page has. */
export const addZones = (pages: Pages, pageId: string, zones: readonly Zone[]) =>
  changePage(pages, pageId, page => zones.length > 0 && listsOf([...zonesOf(page), ...zones]));

export const addRedactions = (
  pages: Pages,
  pageId: string,
  rects: readonly Rect[],
  text = '',
  note?: RedactionNote,
  look?: RedactionLook,
) =>
  addZones(
    pages,
    pageId,
    rects.map(rect => ({ rect, text, note, look })),
  );

/** Without those that are marked already. */
export function addNewRedactions(pages: Pages, pageId: string, rects: readonly Rect[], onlyComments = false) {
  const page = pages.find(({ id }) => id === pageId);
  const takeAsMuch = (page ? zonesOf(page) : []).filter(zone => onlyComments || !zone.onlyComments);
  const present = new Set(takeAsMuch.map(({ rect }) => String(rect)));
  const isNew = (rect: Rect) => !present.has(String(rect)) && !!present.add(String(rect));
  const zones = rects.filter(isNew).map(rect => ({ rect, text: '', onlyComments }));
  return addZones(pages, pageId, zones);
}

/** The page with the zones that take its content, and apart those that take comments alone. */
export function withContentZones(page: PageRef): { record: PageRef; commentZones: readonly Rect[] } {
  if (!page.redactionComments) return { record: page, commentZones: [] };
  const zones = zonesOf(page);
  return {
    record: { ...page, ...listsOf(zones.filter(zone => !zone.onlyComments)) },
    commentZones: zones.flatMap(({ rect, onlyComments }) => (onlyComments ? [rect] : [])),
  };
}

/** `boxes` by page id; a page without one stays as it is. */
export const redactWholePages = (
  pages: Pages,
  ids: PageIds,
  boxes: ReadonlyMap<string, Rect>,
  text = '',
  look?: RedactionLook,
) =>
  changePages(pages, page => {
    const rect = ids.has(page.id) && boxes.get(page.id);
    return rect && listsOf([...zonesOf(page), { rect, text, look }]);
  });

/** The others go, with their texts, notes and looks. Other programs' marks stay. */
export const keepRedactions = (pages: Pages, stays: (page: PageRef, index: number) => boolean) =>
  changePages(pages, page => {
    const kept = zonesOf(page).filter((_, index) => stays(page, index));
    return kept.length < page.redactions.length && listsOf(kept);
  });

export const removeRedaction = (pages: Pages, pageId: string, index: number) =>
  keepRedactions(pages, (page, rank) => page.id !== pageId || rank !== index);

export const clearRedactions = (pages: Pages) => keepRedactions(pages, () => false);

/** The zones of a page with all that goes with them, for another record of it. */
export const zoneLists = (page: PageRef) => listsOf(zonesOf(page));

/** Other rectangles take the place of some that were marked together, unless one of these has gone. */
export const replaceRedactions = (pages: Pages, pageId: string, marked: readonly Rect[], rects: readonly Rect[]) =>
  changePage(pages, pageId, page => {
    const [first] = marked;
    if (!marked.every(rect => page.redactions.includes(rect))) return undefined;
    return listsOf(
      zonesOf(page).flatMap(zone => {
        if (zone.rect === first) return rects.map(rect => ({ ...zone, rect }));
        return marked.includes(zone.rect) ? [] : zone;
      }),
    );
  });

export const changeZone = (pages: Pages, pageId: string, index: number, change: (zone: Zone) => Partial<Zone>) =>
  changePage(pages, pageId, page => {
    const zones = zonesOf(page);
    const zone = zones[index];
    return zone && listsOf(zones.with(index, { ...zone, ...change(zone) }));
  });

export const foreignRedactionCount = (pages: Pages) =>
  pages.reduce((count, page) => count + (page.foreignRedactions?.length ?? 0), 0);

/** Other programs' marks become zones; `take` chooses by the rank among a page's pending marks. */
export const adoptForeignRedactions = (pages: Pages, take: (page: PageRef, rank: number) => boolean = () => true) =>
  changePages(pages, page => {
    const marks = page.foreignRedactions ?? [];
    const taken = marks.filter((_, rank) => take(page, rank));
    if (taken.length === 0) return undefined;
    const added = taken.flatMap(({ rects, text, note, look }) => rects.map(rect => ({ rect, text, note, look })));
    const foreignRedactions = unlessEmpty(marks.filter(mark => !taken.includes(mark)));
    return { ...listsOf([...zonesOf(page), ...added]), foreignRedactions };
  });
