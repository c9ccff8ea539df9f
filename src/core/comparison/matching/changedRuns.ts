// Where two texts differ, run by run.
import type { VersionText } from '../compareTexts';
import type { RunningText } from '../running/runningText';
import { matchWords } from './matchWords';

/** Words that have gone, and those that have come in their place: the places up to which they reach are excluded. */
export interface ChangedRun {
  fromA: number;
  toA: number;
  fromB: number;
  toB: number;
  /** The words are the same, of another look. */
  styles?: readonly [number, number];
}

/** Between large changes, a few short words that stand on both sides by chance part nothing. */
const [FEW, SHORT, LARGER] = [2, 4, 4];
/** A run moves by no more words than these, to begin with a page. */
const FARTHEST = 200;

export function changedRuns(
  a: RunningText,
  b: RunningText,
  lengthOf: (key: number) => number,
): { places: Int32Array; runs: ChangedRun[] } {
  const places = matchWords(a.keys, b.keys);
  const runs: ChangedRun[] = [];
  let [atA, atB] = [0, 0];
  for (let at = 0; at <= places.length; at++) {
    const place = at < places.length ? (places[at] as number) : b.keys.length;
    if (place < 0) continue;
    if (at > atA || place > atB) runs.push({ fromA: atA, toA: at, fromB: atB, toB: place });
    [atA, atB] = [at + 1, place + 1];
  }
  return { places, runs: joined(runs).map(settled) };

  function joined(apart: readonly ChangedRun[]) {
    const together: ChangedRun[] = [];
    const size = ({ fromA, toA, fromB, toB }: ChangedRun) => Math.max(toA - fromA, toB - fromB);
    for (const run of apart) {
      const last = together.at(-1);
      const between = last ? run.fromA - last.toA : 0;
      if (
        last &&
        between <= FEW &&
        Math.min(size(last), size(run)) >= LARGER * between &&
        areShort(last.toA, run.fromA)
      ) {
        places.fill(-1, last.toA, run.fromA);
        [last.toA, last.toB] = [run.toA, run.toB];
      } else together.push({ ...run });
    }
    return together;
  }
  function areShort(from: number, to: number) {
    for (let at = from; at < to; at++) if (lengthOf(a.keys[at] as number) >= SHORT) return false;
    return true;
  }

  /** Where it could as well begin a little earlier or later, it begins with a page, or else with a line or a sentence. */
  function settled(run: ChangedRun): ChangedRun {
    const isOfA = run.fromA < run.toA;
    if (isOfA && run.fromB < run.toB) return run;
    const text = isOfA ? a : b;
    const [from, to, place] = isOfA ? [run.fromA, run.toA, run.fromB] : [run.fromB, run.toB, run.fromA];
    const beginsPage = (at: number) => at === 0 || text.pages[at] !== text.pages[at - 1];
    const isPair = (at: number, other: number) => (isOfA ? places[at] === other : places[other] === at);
    const isSame = (move: number) => text.keys[from + move] === text.keys[to + move];
    const isWhole = (move: number) =>
      !!text.starts?.[from + move] && (to + move === text.keys.length || !!text.starts[to + move]);
    if (beginsPage(from)) return run;

    let whole = isWhole(0) ? 0 : undefined;
    let move = 0;
    while (move > -FARTHEST && from + move > 0 && isSame(move - 1) && isPair(from + move - 1, place + move - 1)) {
      if (beginsPage(from + --move)) return moved(run, isOfA, move);
      if (isWhole(move)) whole ??= move;
    }
    move = 0;
    while (move < FARTHEST && to + move < text.keys.length && isSame(move) && isPair(to + move, place + move)) {
      if (beginsPage(from + ++move)) return moved(run, isOfA, move);
      if (isWhole(move)) whole ??= move;
    }
    return whole ? moved(run, isOfA, whole) : run;
  }

  function moved(run: ChangedRun, isOfA: boolean, move: number): ChangedRun {
    const step = Math.sign(move);
    let { fromA, toA, fromB, toB } = run;
    for (let left = Math.abs(move); left > 0; left--) {
      if (step < 0) [fromA, toA, fromB, toB] = [fromA - 1, toA - 1, fromB - 1, toB - 1];
      // One word is no longer kept here, and its like on the other side of the run is.
      const [goneAt, keptA, keptB] = step < 0 ? [fromA, toA, toB] : [toA, fromA, fromB];
      if (isOfA) places[goneAt] = -1;
      places[keptA] = keptB;
      if (step > 0) [fromA, toA, fromB, toB] = [fromA + 1, toA + 1, fromB + 1, toB + 1];
    }
    return { fromA, toA, fromB, toB };
  }
}

/** Words that are the same on both sides and look differently. */
export function restyledRuns(places: Int32Array, a: VersionText, b: VersionText): ChangedRun[] {
  const styleIn = ({ pages, text }: VersionText, at: number) =>
    pages[text.pages[at] as number]?.styles[text.words[at] as number] as number;
  const runs: ChangedRun[] = [];
  for (const [at, place] of places.entries()) {
    if (place < 0) continue;
    const styles = [styleIn(a, at), styleIn(b, place)] as const;
    if (styles[0] === styles[1]) continue;
    const last = runs.at(-1);
    if (last?.toA === at && last.toB === place && last.styles?.[0] === styles[0] && last.styles[1] === styles[1]) {
      last.toA++;
      last.toB++;
    } else runs.push({ fromA: at, toA: at + 1, fromB: place, toB: place + 1, styles });
  }
  return runs;
}
