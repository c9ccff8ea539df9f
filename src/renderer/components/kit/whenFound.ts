import type { Off } from '../../../shared/signal';

/** For an effect: takes what is found, unless the effect has ended by then. Nothing changes where that fails. */
export function whenFound<Found>(finding: Promise<Found>, take: (found: Found) => void): Off {
  let isOver = false;
  finding.then(
    found => isOver || take(found),
    () => {},
  );
  return () => {
    isOver = true;
  };
}
