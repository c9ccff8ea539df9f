const letters = new Intl.Segmenter();

/** As many letters as fit, and one at least. */
export function startOf(text: string, fits: (part: string) => boolean): string {
  if (fits(text)) return text;
  const ends = Array.from(letters.segment(text), ({ index, segment }) => index + segment.length);
  let [shortest, longest] = [0, ends.length - 1];
  while (shortest < longest) {
    const middle = Math.ceil((shortest + longest) / 2);
    if (fits(text.slice(0, ends[middle]))) shortest = middle;
    else longest = middle - 1;
  }
  return text.slice(0, ends[shortest]);
}
