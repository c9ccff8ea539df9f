/** #rgb, #rgba, #rrggbb or #rrggbbaa: every window can take these. */
export const validColor = (value: unknown): value is string =>
  typeof value === 'string' && /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.test(value);
