/** How many characters fit under a large icon without widening its button much. */
const ONE_LINE = 9;

/** The caption of a large button: two lines as even as its words allow. `extra` characters follow the last. */
export function captionLines(caption: string, extra = 0): string[] {
  if (caption.length <= ONE_LINE) return [caption];
  const cuts = Array.from(caption.matchAll(/ (?![:;?!%→])|(?<=\p{L}{3}-)(?=\p{L}{3})/gu), ({ index }) => [
    caption.slice(0, index),
    caption.slice(index).trimStart(),
  ]);
  const width = ([first = '', second = '']: string[]) => Math.max(first.length, second.length + extra);
  return cuts.sort((a, b) => width(a) - width(b))[0] ?? [caption];
}
