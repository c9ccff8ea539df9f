import { clamp } from '../../shared/clamp';

/** Word refuses a file with a longer way. */
const MOST_TWIPS = 31_680;

/** Word and its like measure lengths in twentieths of a point. */
export const twips = (points: number) => clamp(Math.round(points * 20), -MOST_TWIPS, MOST_TWIPS);

/** Drawings are measured in these. */
export const toEmu = (points: number) => Math.round(points * 12_700);
