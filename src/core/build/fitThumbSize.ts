/** What a thumbnail needs around its picture, with its page number below. In pixels, like all here. */
export const THUMB_CHROME = { width: 10, height: 27 } as const;
export const THUMB_SPACING = { padding: 4, gap: 8 } as const;

/** The largest of the ascending widths with which two thumbnails stand side by side, and one is seen whole. */
export function fitThumbSize(
  area: { width: number; height: number },
  widths: readonly [number, ...number[]],
  /** Of the height of a page to its width. */
  ratio = Math.SQRT2,
): number {
  const { padding, gap } = THUMB_SPACING;
  const fits = (width: number) =>
    2 * (width + THUMB_CHROME.width) + gap + 2 * padding <= area.width &&
    Math.ceil((width - THUMB_CHROME.width) * ratio) + THUMB_CHROME.height + 2 * padding <= area.height;
  return widths.findLast(fits) ?? widths[0];
}
