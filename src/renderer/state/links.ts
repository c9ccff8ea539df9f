import type { Bookmark } from '../../core/document/bookmarks';
import type { Rgb } from '../../core/geometry/color';
import type { Rect } from '../../core/geometry/geometry';
import { DEFAULT_LINK_STYLE, type LinkStyle, type NewLink } from '../../core/links/newLink';
import { isRecord, oneOf, parseJson, readFields } from '../../shared/json';
import { defineSlice } from '../window/slices';
import { pageSetting } from './storage/pageSetting';
import { readStored, readStoredJson, writeStored, writeStoredJson } from './storage/storage';

export const LINK_FILE_KEY = 'ostrel.liens.fichier';

/** Where a link opens another PDF: beside the document, or in its place. */
export const loadLinkFileMode = () => (readStored(LINK_FILE_KEY) === 'here' ? 'here' : 'tab');
export const saveLinkFileMode = (mode: 'here' | 'tab') => writeStored(LINK_FILE_KEY, mode);

const ORDER_KEY = 'ostrel.destinations.tri';

/** In which the named destinations are listed. */
export type DestinationOrder = 'name' | 'place';
export const loadDestinationOrder = (): DestinationOrder => (readStored(ORDER_KEY) === 'place' ? 'place' : 'name');
export const saveDestinationOrder = (order: DestinationOrder) => writeStored(ORDER_KEY, order);

const STYLE_KEY = 'ostrel.liens.apparence';

/** The look of new links. */
export function loadLinkStyle(): LinkStyle {
  const stored = readStoredJson(STYLE_KEY);
  const color = isRecord(stored) && stored.color;
  return {
    ...readFields(stored, DEFAULT_LINK_STYLE, {
      width: oneOf([1, 2, 3]),
      dash: oneOf(['solid', 'dashed', 'underline']),
      highlight: oneOf(['none', 'invert', 'outline', 'push']),
    }),
    color: isRgb(color) ? color : DEFAULT_LINK_STYLE.color,
  };
}

export const saveLinkStyle = (style: LinkStyle) => writeStoredJson(STYLE_KEY, style);

const isRgb = (color: unknown): color is Rgb =>
  Array.isArray(color) && color.length === 3 && color.every(Number.isFinite);

/** What is done with the links on the pages. */
export const linksUi = defineSlice({
  /** Copies, for any page of the document. */
  clipboard: [] as readonly NewLink[],
  /** The link whose properties are open, or the place of a new one. */
  dialog: null as LinkDialog | null,
});

export type LinkDialog =
  | { pageId: string; linkId: string }
  /** On a text, the link is not selected afterwards: its tool is not in hand. */
  | { pageId: string; rect: Rect; onText?: true };

/** What the panel of bookmarks has in hand. */
export const bookmarksUi = defineSlice({
  selectedId: undefined as string | undefined,
  /** The bookmark whose title is being typed. */
  renamedId: undefined as string | undefined,
  /** The bookmark whose properties are open. */
  propertiesId: undefined as string | undefined,
  /** A new one, to be named at once: it joins the others when they have been read from the file. */
  awaited: null as Bookmark | null,
});

export interface BookmarkPrefs {
  /** Bookmarks that lead to the page shown are marked. */
  highlightCurrent: boolean;
  wrap: boolean;
  size: 'small' | 'normal' | 'large';
  /** The panel closes once a bookmark is followed. */
  hideAfterUse: boolean;
  // The look of new bookmarks.
  bold: boolean;
  italic: boolean;
  color?: Rgb;
}

const USUAL: BookmarkPrefs = {
  highlightCurrent: true,
  wrap: false,
  size: 'normal',
  hideAfterUse: false,
  bold: false,
  italic: false,
};

function parseBookmarkPrefs(stored?: string): BookmarkPrefs {
  const record = parseJson(stored);
  const color = isRecord(record) && record.color;
  return {
    ...readFields(record, USUAL, { size: oneOf(['small', 'large']) }),
    ...(isRgb(color) && { color }),
  };
}

export const { useValue: useBookmarkPrefs, set: saveBookmarkPrefs } = pageSetting(
  'ostrel.signets.preferences',
  parseBookmarkPrefs,
);
