// What the dialog does to a set of watermarks: the main one and those beside it, one of which is being edited.
import { compact, unlessEmpty } from '../../shared/compact';
import type { PageChoice } from '../pages/pageChoice';
import { choiceOf, rangeOf } from './rangeChoice';
import { validWatermark } from './validWatermark';
import { DEFAULT_WATERMARK, type WatermarkSettings } from './watermark';

export interface DraftItem {
  /** The id stays, whatever is added or removed: a picture may arrive late. */
  id: number;
  settings: WatermarkSettings;
  /** The pages as they were chosen here. While they can't be read, the settings keep the last range. */
  pages?: PageChoice | undefined;
}

export interface WatermarkDraft {
  /** The main one comes first. */
  items: readonly [DraftItem, ...DraftItem[]];
  /** The one that is edited. */
  current: number;
}

const apart = ({ extra = [], ...main }: WatermarkSettings): [WatermarkSettings, ...WatermarkSettings[]] => [
  main,
  ...extra,
];

const numbered = (items: readonly WatermarkSettings[], from: number) =>
  items.map((settings, index) => ({ id: from + index, settings }));

const nextId = ({ items }: WatermarkDraft) => 1 + Math.max(...items.map(({ id }) => id));

export const watermarkDraft = (value: WatermarkSettings | null): WatermarkDraft => ({
  items: numbered(apart(value ?? { ...DEFAULT_WATERMARK }), 0) as [DraftItem, ...DraftItem[]],
  current: 0,
});

export const currentItem = ({ items, current }: WatermarkDraft): DraftItem =>
  items.find(({ id }) => id === current) ?? items[0];

/** An undefined value takes a setting away. */
export type ItemChange = { [Key in keyof WatermarkSettings]?: WatermarkSettings[Key] | undefined };

/** Nothing happens once the watermark is gone. */
export function changeItem(draft: WatermarkDraft, id: number, change: ItemChange, pages?: PageChoice): WatermarkDraft {
  const isPlaced = 'size' in change || 'angle' in change;
  const changed = (item: DraftItem): DraftItem =>
    item.id === id
      ? {
          id,
          settings: compact({
            ...item.settings,
            ...(isPlaced && { across: undefined }),
            ...change,
          }) as WatermarkSettings,
          pages: pages ?? item.pages,
        }
      : item;
  const [main, ...others] = draft.items;
  return { ...draft, items: [changed(main), ...others.map(changed)] };
}

/** A logo, as long as there is none. */
export function addItem(draft: WatermarkDraft): WatermarkDraft {
  const kind = draft.items.some(({ settings }) => settings.kind === 'image') ? 'text' : 'image';
  const id = nextId(draft);
  const added = { id, settings: { ...DEFAULT_WATERMARK, position: 'br', kind } as const };
  return { items: [...draft.items, added], current: id };
}

/** The last watermark stays. */
export function removeItem(draft: WatermarkDraft): WatermarkDraft {
  const [first, ...others] = draft.items.filter(({ id }) => id !== draft.current);
  return first ? { items: [first, ...others], current: first.id } : draft;
}

/** A saved watermark takes the place of the current one. A saved set brings its others along. */
export function replaceItem(draft: WatermarkDraft, saved: WatermarkSettings): WatermarkDraft {
  const replacing = numbered(apart(saved), nextId(draft));
  const items = draft.items.flatMap(item => (item.id === draft.current ? replacing : [item]));
  return { items: items as [DraftItem, ...DraftItem[]], current: replacing[0]?.id ?? draft.current };
}

/** The first watermark that would draw nothing. */
export const unfinishedItem = ({ items }: WatermarkDraft): DraftItem | undefined =>
  items.find(({ settings: { kind, image, text } }) => (kind === 'image' ? !image : !text.trim()));

export const pagesOf = ({ pages, settings }: DraftItem): PageChoice => pages ?? choiceOf(settings.range);

/** The first watermark whose pages can't be read. */
export const misreadItem = ({ items }: WatermarkDraft): DraftItem | undefined =>
  items.find(item => !rangeOf(pagesOf(item)));

export function settingsOf({ items: [main, ...others] }: WatermarkDraft): WatermarkSettings {
  const extra = unlessEmpty(others.map(({ settings }) => settings));
  const settings = { ...main.settings, ...(extra && { extra }) };
  // As it is read again from a file: pages that look the same are not drawn anew.
  return validWatermark(settings) ?? settings;
}
