/** Each part from 0 to 1. */
export type Rgb = readonly [red: number, green: number, blue: number];
