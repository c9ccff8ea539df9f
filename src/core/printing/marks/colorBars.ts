import type { Sheet } from '../sheet';
import type { ClearZone } from './registrationMarks';

/** Patches of the inks in the upper margin, of which `top` is free. They avoid the vertical lines and the zone. */
export function drawColorBars(sheet: Sheet, top: number, xs: readonly number[], zone: ClearZone | null) {}
