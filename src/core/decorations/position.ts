/** One of nine places on the page as seen: top, middle or bottom, then left, centre or right. */
export type Position = `${'t' | 'm' | 'b'}${'l' | 'c' | 'r'}`;
