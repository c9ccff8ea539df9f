import type { VersionText } from './compareTexts';
import type { Difference, DiffKind } from './difference';
import { excerptOf, insertionAt, placesOf } from './diffPlaces';
import type { ChangedRun } from './matching/changedRuns';
import type { PageRanks } from './pagePairs';
import type { Vocabulary } from './reading/vocabulary';

/** A difference on its way into the list: pages in their order, and on each what runs over it, its text, then all else. */
export interface RankedDifference {
  rank: number;
  section: number;
  /** Its place in the section. */
  at: number;
  difference: Difference;
}

/** What is found in two versions, with the number of words in it. */
export class DifferenceList {
  readonly found: RankedDifference[] = [];
  readonly words = { added: 0, removed: 0, formatted: 0 };

  constructor(
    private readonly ranks: PageRanks,
    private readonly vocabulary: Vocabulary,
  ) {}

  add(run: ChangedRun, one: VersionText, other: VersionText, section = 1) {
    this.count(run);
    const { fromA, toA, fromB, toB } = run;
    const [text, side, at] =
      fromB < toB || fromA === toA ? ([other.text, 'newer', fromB] as const) : ([one.text, 'older', fromA] as const);
    const rank = this.ranks[side].get(text.pages[at] as number) ?? 0;
    this.found.push({ rank, section, at: fromB, difference: this.describe(run, one, other) });
  }

  count({ fromA, toA, fromB, toB, styles }: ChangedRun) {
    if (styles) this.words.formatted += toB - fromB;
    else {
      this.words.removed += toA - fromA;
      this.words.added += toB - fromB;
    }
  }

  private describe(run: ChangedRun, one: VersionText, other: VersionText): Difference {
    const { vocabulary } = this;
    const { fromA, toA, fromB, toB, styles } = run;
    const [before, after] = [excerptOf(one, fromA, toA, vocabulary), excerptOf(other, fromB, toB, vocabulary)];
    const styled = (text: string, style: number) => `${text} (${vocabulary.textOf(style)})`;
    const kind: DiffKind = styles ? 'format' : fromA === toA ? 'added' : fromB === toB ? 'removed' : 'changed';
    return {
      kind,
      older: fromA < toA ? placesOf(one, fromA, toA) : insertionAt(one, fromA),
      newer: fromB < toB ? placesOf(other, fromB, toB) : insertionAt(other, fromB),
      before: styles ? styled(before, styles[0]) : before,
      after: styles ? styled(after, styles[1]) : after,
    };
  }

  inOrder(): Difference[] {
    return this.found
      .sort((one, other) => one.rank - other.rank || one.section - other.section || one.at - other.at)
      .map(({ difference }) => difference);
  }
}
