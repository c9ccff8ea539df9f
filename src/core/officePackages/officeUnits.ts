/** Words and their like measure lengths in twentieths of a point. */
export const twips = (points: number) => Math.round(points * 20);

/** Drawings are measured in these. */
export const toEmu = (points: number) => Math.round(points * 12_700);
