/** Where a part of a text, from `start` up to `end`, stands in another reading of it. */
export type PlaceIn = (start: number, end: number) => [start: number, end: number];

/** Two readers tell some letters of a line differently: those that both tell alike say where the others stand. */
export function alignTexts(one: string, other: string): { changes: number; placeOf: PlaceIn } {
  const width = other.length + 1;
  const table = new Uint32Array((one.length + 1) * width);
  /** The least number of letters to change from these places on. */
  const changes = (at: number, there: number) => table[at * width + there] as number;
  for (let at = one.length; at >= 0; at--) {
    for (let there = other.length; there >= 0; there--) {
      const isEnd = at === one.length || there === other.length;
      table[at * width + there] = isEnd
        ? one.length - at + other.length - there
        : one[at] === other[there]
          ? changes(at + 1, there + 1)
          : 1 + Math.min(changes(at + 1, there + 1), changes(at + 1, there), changes(at, there + 1));
    }
  }

  const all = changes(0, 0);
  if (all > one.length / 2) {
    // Too few are alike to say anything: each stands as far from the start, but for the letters that one has more.
    const more = other.length - one.length;
    return {
      changes: all,
      placeOf: (start, end) => [Math.max(0, start + Math.min(more, 0)), end + Math.max(more, 0)],
    };
  }

  const alike: [at: number, there: number][] = [[-1, -1]];
  for (let at = 0, there = 0; at < one.length && there < other.length; ) {
    const rest = changes(at, there) - 1;
    if (one[at] === other[there]) alike.push([at++, there++]);
    else if (rest === changes(at + 1, there + 1)) [at, there] = [at + 1, there + 1];
    else if (rest === changes(at + 1, there)) at++;
    else there++;
  }
  alike.push([one.length, other.length]);

  /** The first and the last that may be meant: all between two sure ones, if these have more or fewer between them here. */
  function lettersFor(at: number): [first: number, last: number] {
    const next = alike.findIndex(([place]) => place >= at);
    const [[from, fromThere], [to, toThere]] = [alike[next - 1], alike[next]] as [[number, number], [number, number]];
    if (to === at) return [toThere, toThere];
    const same = fromThere + at - from;
    return to - from === toThere - fromThere ? [same, same] : [fromThere + 1, toThere - 1];
  }
  return {
    changes: all,
    placeOf: (start, end) => [lettersFor(start)[0], lettersFor(end - 1)[1] + 1],
  };
}
