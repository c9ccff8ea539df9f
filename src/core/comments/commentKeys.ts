/** Where a comment is. All but the last two are points, or lists of them. */
export const GEOMETRY_KEYS: readonly string[] = 'rect quads at from to points strokes tip size rotation'.split(' ');

/** How it looks. */
export const STYLE_KEYS: readonly string[] =
  `color opacity width fill dash font fontSize text border ends icon intensity
  cloudy tipStyle frameStyle knee squiggly fixedWidth`.split(/\s+/);
