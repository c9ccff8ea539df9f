import type { Rect } from '../../../core/geometry/geometry';
import { french } from '../../../core/i18n';
import { oneOf, readFields } from '../../../shared/json';
import { defineSlice, storedSlice } from '../../window/slices';
import { readStoredJson, writeStoredJson } from '../storage/storage';

export const LOUPE_FACTORS = [2, 3, 4, 6, 8];

export const LOUPE_COLORS = {
  '#e81123': french('Rouge'),
  '#0078d4': french('Bleu'),
  '#107c10': french('Vert'),
  '#ff8c00': french('Orange'),
  '#000000': french('Noir'),
};

export interface LoupePrefs {
  factor: number;
  /** Of its frame on the page. */
  color: string;
}

const KEY = 'ostrel.loupe';

export const loadLoupePrefs = (): LoupePrefs =>
  readFields(
    readStoredJson(KEY),
    { factor: 3, color: '#e81123' },
    { factor: oneOf(LOUPE_FACTORS), color: oneOf(Object.keys(LOUPE_COLORS)) },
  );

export const loupePrefs = storedSlice(loadLoupePrefs, prefs => writeStoredJson(KEY, prefs));

/** The two windows that enlarge a page. Rectangles are in page space. */
export const enlargements = defineSlice({
  /** `base` is what the tool has framed, `rect` as much of it as the loupe has room for. */
  loupe: null as { pageId: string; base: Rect; rect: Rect } | null,
  /** The position of its page. */
  pageWindow: null as number | null,
});
