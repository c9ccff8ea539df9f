import type { Rect } from '../../core/geometry/geometry';
import { defineSlice, derive } from '../window/slices';
import { documentState } from './document/document';

/** Where a page shows the content of the chosen tag. */
export const shownTag = defineSlice({ pageId: '', rects: [] as readonly Rect[] });

const pageOrder = derive(
  ({ get }) => [get(documentState).pages],
  pages => pages.map(({ id }) => id).join(' '),
);

/** Another value whenever the document may have other tags. Single changes of its pages don't count. */
export const tagsVersion = derive(
  ({ get }) => {
    const { sources, extras } = get(documentState);
    return [get(pageOrder), sources, extras.tagging, extras.tagLayout, extras.readingZones];
  },
  (...parts) => parts,
);
