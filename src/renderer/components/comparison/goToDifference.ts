import { neighbourPages } from '../../../core/comparison/report/neighbourPage';
import { comparison, openSide } from '../../state/comparison/comparison';
import { documentState } from '../../state/document/document';
import { viewer } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';

/** Shows its first place, and the next one each time that one goes to it again. What only the other version has on a page of its own leads to the page beside which it stood. */
export function goToDifference(app: AppWindow, rank: number) {
  const { outcome, compared, active, place: last } = app.get(comparison);
  const difference = outcome?.differences[rank];
  if (!difference || !compared) return;
  const places = openSide(difference, outcome);
  const at = rank === active && places.length ? (last + 1) % places.length : 0;
  app.set(comparison, { active: rank, place: at, from: rank });

  const place = places[at];
  const page = place?.page ?? neighbourPages(outcome, outcome.options.openIsOld ? 'older' : 'newer')(rank);
  const id = page === undefined ? undefined : compared.pages[page]?.id;
  // The page may have been moved, or removed, since.
  const index = app.get(documentState).pages.findIndex(page => page.id === id);
  if (index < 0) return;
  if (place?.rects[0]) viewer(app)?.scrollToRect(index, place.rects[0]);
  else viewer(app)?.showPage(index);
}

/** To the next one that is listed, or the one before, going round at the ends. */
export function stepDifference(app: AppWindow, step: 1 | -1) {
  const { outcome, active, from, hidden } = app.get(comparison);
  const differences = outcome?.differences ?? [];
  const isListed = (rank: number) => !hidden.has(differences[rank]?.kind ?? 'added');
  const { length } = differences;
  let rank = active ?? (step > 0 ? from - 1 : from);
  for (let tried = 0; tried < length; tried++) {
    rank = (rank + step + length) % length;
    if (isListed(rank)) return goToDifference(app, rank);
  }
}
