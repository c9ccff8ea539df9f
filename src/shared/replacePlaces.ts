/** Puts the same words in several places of a text, which follow each other. */
export const replacePlaces = (text: string, places: readonly (readonly [start: number, end: number])[], by: string) =>
  places.reduceRight((text, [start, end]) => text.slice(0, start) + by + text.slice(end), text);
