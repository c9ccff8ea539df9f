/*
 * Keeps a list of creation profiles for the ribbon and offers the functions to choose one and to
 * follow changes. The module that does the work is imported when one of them is called, and what
 * it reports goes into the slice.
 */
import type { Off } from '../../../../shared/signal';
import type { Named } from '../../../state/frame/ribbonInputs';
import { defineSlice, derive } from '../../../window/slices';

/** As the ribbon shows them. They are read once they are seen. */
export const profileList = defineSlice({ creationProfileId: '', creationProfiles: [] as readonly Named[] });

const late = () => import('./followProfiles');

export const profileRibbon = derive(
  app => [app, app.get(profileList)],
  (app, list) => ({
    ...list,
    setCreationProfileId: async (id: string) => (await late()).chooseCreationProfile(id),
    followCreationProfiles() {
      // The follower may leave while the import still runs, when `stop` is undefined: the flag
      // then keeps the subscription from starting at all.
      let isOver = false;
      let stop: Off | undefined;
      void late().then(({ followProfiles }) => {
        if (!isOver) stop = followProfiles(list => app.set(profileList, list));
      });
      return () => {
        isOver = true;
        stop?.();
      };
    },
  }),
);
