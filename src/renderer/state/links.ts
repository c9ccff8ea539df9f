import type { Rgb } from '../../core/document/color';
import type { Bookmark } from '../../core/links/bookmarks';
import { isRecord, oneOf, parseJson, readFields } from '../../shared/json';
import { defineSlice } from '../window/slices';
import { pageSetting } from './pageSetting';
import { readStored, writeStored } from './storage';

export const LINK_FILE_KEY = 'ostrel.liens.fichier';

/** Where a link opens another PDF: beside the document, or in its place. */
export const loadLinkFileMode = () => (readStored(LINK_FILE_KEY) === 'here' ? 'here' : 'tab');
export const saveLinkFileMode = (mode: 'here' | 'tab') => writeStored(LINK_FILE_KEY, mode);

/** What the panel of bookmarks has in hand. */
export const bookmarksUi = defineSlice({
  selectedId: undefined as string | undefined,
  /** Its title is being typed. */
  renamedId: undefined as string | undefined,
  /** A new one, to be named at once: it joins the others when they have been read from the file. */
  awaited: null as Bookmark | null,
});

export interface BookmarkPrefs {
  /** Those that lead to the page shown are marked. */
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
  const isColor = Array.isArray(color) && color.length === 3 && color.every(Number.isFinite);
  return {
    ...readFields(record, USUAL, { size: oneOf(['small', 'large']) }),
    ...(isColor && { color: color as unknown as Rgb }),
  };
}

export const { useValue: useBookmarkPrefs, set: saveBookmarkPrefs } = pageSetting(
  'ostrel.signets.preferences',
  parseBookmarkPrefs,
);
