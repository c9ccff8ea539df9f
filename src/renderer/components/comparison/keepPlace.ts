import type { CompareOutcome } from '../../../core/comparison/difference';
import type { Pages } from '../../../core/document/pageList';
import { groupBy } from '../../../shared/groupBy';
import { openSide } from '../../state/comparison/comparison';

/** In points: what is read anew stands about where it was. */
const SAME_PLACE = 3;

interface Listed {
  outcome: CompareOutcome;
  pages: Pages;
}

const spotsOf = ({ outcome, pages }: Listed) =>
  outcome.differences.map((difference, rank) => {
    const [place] = openSide(difference, outcome);
    const { kind, before, after } = difference;
    const [x = 0, y = 0] = place?.rects[0] ?? [];
    return { rank, x, y, name: JSON.stringify([kind, before, after, place && pages[place.page]?.id]) };
  });

/**
 * Where one stands among the differences of a newer outcome. Once the active one is settled, one goes on with what came
 * after it: none may be passed over, also where many have the same words.
 */
export function keepPlace(before: Listed, after: Listed, { active, from }: { active: number | null; from: number }) {
  if (active === null && from === 0) return { active, from };
  const byName = groupBy(spotsOf(after), ({ name }) => name);
  const old = spotsOf(before);
  const rankNow = (rank: number) => {
    const spot = old[rank];
    const sames = (spot && byName.get(spot.name)) ?? [];
    return sames.find(({ x, y }) => spot && Math.hypot(x - spot.x, y - spot.y) < SAME_PLACE)?.rank;
  };

  const kept = active === null ? undefined : rankNow(active);
  if (kept !== undefined) return { active: kept, from: kept };
  for (let rank = (active ?? from) - 1; rank >= 0; rank--) {
    const earlier = rankNow(rank);
    if (earlier !== undefined) return { active: null, from: earlier + 1 };
  }
  return { active: null, from: 0 };
}
