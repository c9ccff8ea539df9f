import { allProfiles } from '../../../../core/creationProfiles/builtinProfiles';
import { allOff, type Off } from '../../../../shared/signal';
import { profileSettings, setSessionProfile } from '../../../state/creationProfiles/nextProfile';
import { chosenIn, ownProfiles } from '../../../state/creationProfiles/profiles';
import type { BroughtInputs } from '../../../state/frame/ribbonInputs';
import { onSessionChoice } from '../../../state/storage/sessionChoices';

type ProfileList = Pick<BroughtInputs, 'creationProfileId' | 'creationProfiles'>;

/** Tells how the profiles are, now and after each change, also of other tabs. */
export function followProfiles(onList: (list: ProfileList) => void): Off {
  function show() {
    const store = { custom: ownProfiles.known(), defaultId: profileSettings.load().defaultId };
    onList({
      creationProfileId: chosenIn(store).id,
      creationProfiles: allProfiles(store).map(({ id, name }) => ({ id, name })),
    });
  }
  show();
  return allOff(ownProfiles.onChange(show), profileSettings.onChange(show), onSessionChoice(show));
}

/** Who chooses the default one goes on with that when it is changed. */
export const chooseCreationProfile = (id: string) =>
  setSessionProfile(id === profileSettings.load().defaultId ? null : id);
