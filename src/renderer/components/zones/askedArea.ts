import type { PickedZone } from '../../state/viewer/zonePick';
import { defineSlice } from '../../window/slices';

/** The area of a page for which the dialog asks what to do with it. */
export const areaDialog = defineSlice({ area: null as PickedZone | null });
