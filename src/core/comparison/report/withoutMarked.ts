import { t } from '../../i18n';
import type { CompareOutcome, Difference } from '../difference';

/** For a report: without the differences that would tell of what is marked for redaction. */
export function withoutMarked(outcome: CompareOutcome): CompareOutcome {
  const left = new Set(outcome.marked?.differences);
  if (left.size === 0) return outcome;
  const kept = outcome.differences.flatMap((_, rank) => (left.has(rank) ? [] : rank));
  const rankOf = new Map(kept.map((rank, index) => [rank, index]));
  return {
    ...outcome,
    differences: kept.map(rank => outcome.differences[rank] as Difference),
    pairs: outcome.pairs.map(pair => ({
      ...pair,
      differences: pair.differences.flatMap(rank => rankOf.get(rank) ?? []),
    })),
  };
}

/** What a report says of them; empty where there are none. */
export function markedNote({ marked }: Pick<CompareOutcome, 'marked'>): string {
  const count = marked?.differences.length ?? 0;
  return count
    ? t(
        '{count} {count|différence n’en fait pas partie : elle est|différences n’en font pas partie : elles sont} sous des zones à caviarder.',
        { count },
      )
    : '';
}
