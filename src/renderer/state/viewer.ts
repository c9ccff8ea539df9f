import { defineSlice } from '../window/slices';

/** A scale is in pixels per point. */
export type Zoom = { mode: 'page' | 'width' | 'height' } | { mode: 'scale'; scale: number };

/** How the user wants the pages shown. */
export const viewSettings = defineSlice({
  zoom: { mode: 'page' } as Zoom,
  /** Each increase asks the viewer to fit the page again, though the zoom is the same. */
  fitRequest: 0,
  twoPages: false,
  continuous: true,
  /** With two pages, the first stands alone. */
  coverPage: false,
  /** Of the display alone, clockwise: 0, 90, 180 or 270. */
  viewRotation: 0,
});

/** What the viewer reports. */
export const viewPosition = defineSlice({
  /** The index of the current page. */
  current: 0,
  /** It is scrolled to its very top. */
  atStart: true,
});
