import { allProfiles, defaultProfile, type ProfileStore } from '../../../core/creationProfiles/builtinProfiles';
import type { CreationProfile } from '../../../core/creationProfiles/profile';
import { isRecord } from '../../../shared/json';
import { t } from '../../i18n';
import { largeShelf } from '../storage/largeShelf';
import { PROFILES_KEY, profileSettings, STANDARD, sessionProfile } from './nextProfile';

/** The user's own. Their watermarks may be pictures. */
export const ownProfiles = largeShelf<CreationProfile>({
  key: PROFILES_KEY,
  record: 'profilsCreation',
  async reader() {
    const { readProfile } = await import('../../../core/creationProfiles/readProfile');
    return stored => {
      const list = isRecord(stored) ? stored.custom : stored;
      return (Array.isArray(list) ? list : []).flatMap(entry => readProfile(entry) ?? []);
    };
  },
  notKept: reason => t('Profil de création non enregistré : {reason}', { reason }),
  forget() {
    if ('custom' in profileSettings.load()) profileSettings.change(({ defaultId }) => ({ defaultId }));
  },
});

export const loadProfiles = async (): Promise<ProfileStore> => ({
  custom: await ownProfiles.load(),
  defaultId: profileSettings.load().defaultId,
});

/** For a list from which the user chooses one. */
export const useProfiles = () => allProfiles({ custom: ownProfiles.useEntries() });

const named = (store: ProfileStore, id: string | undefined) => allProfiles(store).find(profile => profile.id === id);

export const chosenIn = (store: ProfileStore) => named(store, sessionProfile()) ?? defaultProfile(store);

/** The profile of the next creations: the one chosen in the ribbon, or the default one. */
export const chosenProfile = async () => chosenIn(await loadProfiles());

/** The one of the next creations where it is gone. */
export async function profileById(id: string | undefined): Promise<CreationProfile> {
  const store = await loadProfiles();
  return named(store, id) ?? chosenIn(store);
}

export const setDefaultProfile = (defaultId: string) =>
  profileSettings.change(settings => ({ ...settings, defaultId }));

/** In the place of an earlier state of it, or last. It becomes the default one. */
export async function keepProfile(profile: CreationProfile) {
  await ownProfiles.change(profiles =>
    profiles.some(({ id }) => id === profile.id)
      ? profiles.map(other => (other.id === profile.id ? profile : other))
      : [...profiles, profile],
  );
  setDefaultProfile(profile.id);
}

export async function deleteProfile({ id }: CreationProfile) {
  await ownProfiles.change(profiles => profiles.filter(profile => profile.id !== id));
  if (profileSettings.load().defaultId === id) setDefaultProfile(STANDARD);
}
