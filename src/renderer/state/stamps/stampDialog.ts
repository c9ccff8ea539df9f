import type { CustomStamp } from '../../../core/comments/customStamp';
import { defineSlice } from '../../window/slices';

/** « Mes tampons », while it is open. `draft` was made from an area of a page, and waits for its name. */
export const stampDialog = defineSlice({ open: null as { draft?: CustomStamp } | null });
