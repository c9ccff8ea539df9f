import { defineSlice } from '../window/slices';

/** What the authors of the opened files forbid, as long as no owner's password has lifted it. */
export const authorRights = defineSlice({
  // Both by their ids.
  restrictedSources: [] as readonly string[],
  deniedCommands: new Set() as ReadonlySet<string>,
  annotationDenied: false,
});
