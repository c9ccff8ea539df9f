import { isRecord } from '../../../shared/json';
import { allOff } from '../../../shared/signal';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, storedSlice } from '../../window/slices';
import { onStored, readStored, readStoredJson, writeStored, writeStoredJson } from '../storage/storage';

const MODE = 'ostrel.ruban';
const PLACE = 'ostrel.ruban.place';
const POSITION = 'ostrel.ruban.position';

const MODES = ['full', 'collapsed', 'hidden'] as const;
const PLACES = ['top', 'bottom', 'floating'] as const;

export type RibbonPlace = (typeof PLACES)[number];

export const ribbonTab = defineSlice({ active: 'accueil' });

export const ribbonMode = storedSlice(
  () => ({ mode: MODES.find(mode => mode === readStored(MODE)) ?? 'full' }),
  ({ mode }) => writeStored(MODE, mode),
);

/** `at` is where it floats, in pixels of the window. */
export const ribbonPlace = storedSlice(
  () => ({ place: PLACES.find(place => place === readStored(PLACE)) ?? 'top', at: storedPosition() }),
  ({ place }, { at }) => {
    writeStored(PLACE, place);
    if (at) writeStoredJson(POSITION, at);
  },
);

/** The tabs of a window lie on top of each other: with ribbons of different heights, their strip would jump. */
export const followOtherRibbons = (app: AppWindow) =>
  allOff(
    onStored(MODE, () => app.set(ribbonMode, ribbonMode.load())),
    onStored(PLACE, () => app.set(ribbonPlace, { place: ribbonPlace.load().place })),
  );

/** The ribbon may have been left in a larger window: enough of it to grasp stays in this one. */
function storedPosition() {
  const stored = readStoredJson(POSITION);
  if (!isRecord(stored) || !Number.isFinite(stored.x) || !Number.isFinite(stored.y)) return null;
  return { x: Math.min(Number(stored.x), innerWidth - 120), y: Math.min(Number(stored.y), innerHeight - 60) };
}
