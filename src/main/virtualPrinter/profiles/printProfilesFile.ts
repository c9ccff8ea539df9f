import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { StoredProfiles } from '../../../bridge/printWindow';
import { builtinPrintProfiles } from '../../../core/printProfiles/builtinPrintProfiles';
import { normalizeProfile } from '../../../core/printProfiles/normalizeProfile';
import type { PrintProfile } from '../../../core/printProfiles/printProfile';
import { isRecord } from '../../../shared/json';
import { createQueue } from '../../../shared/queue';
import { t } from '../../i18n';
import { jsonFile } from '../../jsonFile';
import type { ProtectedStorage } from '../../system/protectedStorage';
import { writeKept } from '../../writeKept';
import { createStandIns, mapPasswords, withFormsApart, withFormsInPlace } from './profilePasswords';

export type PrintProfilesFile = ReturnType<typeof createPrintProfilesFile>;

/** In ms. The desktop may be asking the user to unlock his keyring. */
const STORAGE_PATIENCE = 1000;

/**
 * The user's print profiles. Their passwords are in none of them: whoever loads them gets stand-ins, which `withPasswords`
 * replaces for the PDF that is being made, and `savePrintProfiles` by what was stored.
 */
export function createPrintProfilesFile(profile: string, secrets: ProtectedStorage) {
  const file = jsonFile(join(profile, 'profils-impression.json'));
  const inTurn = createQueue();
  const { standInFor, formBehind } = createStandIns();
  let isStorageThere: Promise<boolean> | undefined;

  function readStored() {
    const stored = file.read();
    return isRecord(stored) && Array.isArray(stored.profiles) && stored.profiles.length
      ? { profiles: stored.profiles as unknown[], defaultId: stored.defaultId }
      : undefined;
  }

  async function protectedForm(password: string, { name }: PrintProfile) {
    const stored = formBehind(password);
    if (stored) return stored;
    const form = await secrets.protect(password);
    isStorageThere = Promise.resolve(form !== null);
    if (form) return form;
    throw new Error(
      t(
        'Profil « {name} » : son mot de passe ne peut pas être enregistré sur ce poste. Retirez-le pour enregistrer les autres réglages.',
        { name },
      ),
    );
  }

  return {
    async loadPrintProfiles(): Promise<StoredProfiles> {
      const stored = readStored() ?? { profiles: builtinPrintProfiles(), defaultId: '' };
      const profiles = await Promise.all(
        withOwnIds(stored.profiles.map(entry => normalizeProfile(withFormsInPlace(entry)))).map(entry =>
          mapPasswords(entry, standInFor),
        ),
      );
      const chosen = profiles.find(({ id }) => id === stored.defaultId) ?? profiles[0];
      return { profiles, defaultId: chosen?.id ?? '' };
    },

    /** Fails with a sentence for the user, and nothing is changed. */
    savePrintProfiles: ({ profiles, defaultId }: { profiles: unknown[]; defaultId: string }): Promise<void> =>
      inTurn(async () => {
        const sound = profiles.map(normalizeProfile);
        const sealed = await Promise.all(
          sound.map(profile => mapPasswords(profile, password => protectedForm(password, profile))),
        );
        writeKept(file, { version: 1, defaultId, profiles: sealed.map(withFormsApart) }, !!readStored());
      }),

    /** To make a PDF with. Fails with the storage's sentence when one of them can't be read any more. */
    withPasswords: (profile: PrintProfile): Promise<PrintProfile> =>
      mapPasswords(profile, password => {
        const form = formBehind(password);
        return form === undefined ? password : secrets.read(form);
      }),

    /** Whether new ones can be kept. As long as the storage does not say, they probably can. */
    passwordsStored(): Promise<boolean> {
      isStorageThere ??= secrets.isAvailable();
      return Promise.race([isStorageThere, delay(STORAGE_PATIENCE, true, { ref: false })]);
    },
  };
}

/** Somebody may have copied a profile in the file. */
function withOwnIds(profiles: readonly PrintProfile[]): PrintProfile[] {
  const seen = new Set<string>();
  return profiles.map(profile => {
    let { id } = profile;
    while (seen.has(id)) id = `${id}-${seen.size}`;
    seen.add(id);
    return { ...profile, id };
  });
}
