import type { BatesFacts } from '../../../core/bates/batesFacts';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

/** What is known of the files of the list, by location. The preview has them read, as long as it is shown. */
export const batesFacts = defineSlice({ known: new Map() as ReadonlyMap<string, BatesFacts> });

export const noteBatesFacts = (app: Pick<AppWindow, 'get' | 'set'>, location: string, facts: BatesFacts) =>
  app.set(batesFacts, { known: new Map(app.get(batesFacts).known).set(location, facts) });
