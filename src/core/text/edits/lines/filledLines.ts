// When a line has changed, the next one begins where it has always begun as long as the changed one looks full.

/** How far the spaces of a justified line may shrink or grow for that. */
export const SHRINK = 0.33;
export const GROW = 1.2;
/** How much of its room any other line has to fill. */
export const FILLED = 0.75;
