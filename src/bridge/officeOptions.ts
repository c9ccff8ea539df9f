import type { Argument } from './member';

export interface OfficeConversionOptions {
  /** The comments of the document go into the PDF. */
  comments: boolean;
  /** The PDF gets the document's title, author and other properties. */
  properties: boolean;
  /** What the bookmarks of the PDF are made from. */
  bookmarks: 'headings' | 'wordBookmarks' | 'styles' | 'none';
  /** With "styles" only. */
  styles?: BookmarkStyle[];
}
/** Paragraphs of this style become bookmarks. */
export interface BookmarkStyle {
  style: string;
  /** Depth in the bookmarks, from 1 to 9. */
  level: number;
}

export const officeOptions: Argument<OfficeConversionOptions> = value => {
  const { comments, properties, bookmarks, styles }: Partial<Record<string, unknown>> = Object(value);
  const cleaned = { comments: comments === true, properties: properties === true };
  if (bookmarks === 'styles') return { ...cleaned, bookmarks, styles: bookmarkStyles(styles) };
  return { ...cleaned, bookmarks: bookmarks === 'wordBookmarks' || bookmarks === 'none' ? bookmarks : 'headings' };
};

/** The styles that are named, with a level that there is; 30 at most. */
export function bookmarkStyles(styles: unknown): BookmarkStyle[] {
  if (!Array.isArray(styles)) return [];
  return styles
    .map((entry): Partial<Record<keyof BookmarkStyle, unknown>> => Object(entry))
    .flatMap(({ style, level }) =>
      typeof style === 'string' && style.trim()
        ? { style: style.slice(0, 120), level: Math.min(Math.max(Math.round(Number(level)) || 1, 1), 9) }
        : [],
    )
    .slice(0, 30);
}
