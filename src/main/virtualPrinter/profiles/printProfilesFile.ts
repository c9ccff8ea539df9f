import { join } from 'node:path';
import type { StoredProfiles } from '../../../bridge/printWindow';
import { normalizeProfile } from '../../../core/printProfiles/normalizeProfile';
import { DEFAULT_PROFILE } from '../../../core/printProfiles/printProfile';
import { isRecord } from '../../../shared/json';
import { jsonFile } from '../../jsonFile';
import type { ProtectedStorage } from '../../system/protectedStorage';

export type PrintProfilesFile = ReturnType<typeof createPrintProfilesFile>;

/** The user's print profiles. */
export function createPrintProfilesFile(profile: string, _secrets: ProtectedStorage) {
  const file = jsonFile(join(profile, 'profils-impression.json'));
  return {
    async loadPrintProfiles(): Promise<StoredProfiles> {
      const stored = file.read();
      const list = isRecord(stored) && Array.isArray(stored.profiles) ? stored.profiles.map(normalizeProfile) : [];
      const profiles = list.length ? list : [normalizeProfile(DEFAULT_PROFILE)];
      return { profiles, defaultId: profiles[0]?.id ?? '' };
    },
    async savePrintProfiles({ profiles, defaultId }: StoredProfiles) {
      file.write({ version: 1, defaultId, profiles }, 2);
    },
  };
}
