import { isRecord, textOrNone } from '../../../shared/json';
import { sessionWord, setSessionChoice } from '../storage/sessionChoices';
import { storedValue } from '../storage/shelf';

// Which profile the next creations use. It tells of « Standard » without loading any profile.

export const PROFILES_KEY = 'ostrel.profilsCreation';
export const STANDARD = 'standard';

/** Earlier versions kept the user's profiles beside it. */
export const profileSettings = storedValue(PROFILES_KEY, stored => {
  const settings = isRecord(stored) ? stored : {};
  return { ...settings, defaultId: textOrNone(settings.defaultId) ?? STANDARD };
});

const SESSION = 'creationProfile';

/** For all tabs, until the program ends. Null for the default one, also when that changes. */
export const setSessionProfile = (id: string | null) => setSessionChoice(SESSION, id ?? '');

export const sessionProfile = () => sessionWord(SESSION);

/** The profile of that id may be gone. */
export const nextProfileId = () => sessionProfile() ?? profileSettings.load().defaultId;
