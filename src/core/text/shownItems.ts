import type { FragmentStyle, PageText, ShownItem } from './pageText';

/** All letters of a page and of its forms, also invisible ones. */
export function* shownItems({ streams }: PageText): Iterable<[ShownItem, FragmentStyle]> {
  for (const { opText } of streams.values()) {
    for (const { items, style } of opText.values()) {
      if (style) for (const item of items) if (typeof item !== 'number') yield [item, style];
    }
  }
}
