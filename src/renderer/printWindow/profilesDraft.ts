import type { PrintSettings, StoredProfiles } from '../../bridge/printWindow';
import type { PrintProfile } from '../../core/printProfiles/printProfile';

export interface ProfilesDraft {
  /** As the core has told them last. */
  stored: PrintSettings;
  /** With what was changed in this window. What was not is the very same as in `stored`. */
  edited: StoredProfiles;
}

export const draftOf = (stored: PrintSettings): ProfilesDraft => ({ stored, edited: stored });

export const isEdited = ({ stored, edited }: ProfilesDraft) =>
  edited.defaultId !== stored.defaultId ||
  edited.profiles.length !== stored.profiles.length ||
  edited.profiles.some((profile, index) => profile !== stored.profiles[index]);

/** The default one where there is none of that id. */
export const profileIn = ({ profiles, defaultId }: StoredProfiles, id: string) =>
  (profiles.find(profile => profile.id === id) ??
    profiles.find(profile => profile.id === defaultId) ??
    profiles[0]) as PrintProfile;

/** In the place of the one with its id; a new one comes last. */
export function withProfile(list: StoredProfiles, changed: PrintProfile): StoredProfiles {
  const { profiles } = list;
  const isThere = profiles.some(({ id }) => id === changed.id);
  return {
    defaultId: list.defaultId,
    profiles: isThere
      ? profiles.map(profile => (profile.id === changed.id ? changed : profile))
      : [...profiles, changed],
  };
}

/** Other windows save profiles too: what was changed here comes on top of what is stored now. */
export function rebased({ stored, edited }: ProfilesDraft, now: PrintSettings): ProfilesDraft {
  const [before, here, there] = [byId(stored), byId(edited), byId(now)];
  const kept = edited.profiles.flatMap(profile => {
    const former = before.get(profile.id);
    const present = there.get(profile.id);
    if (profile === former) return present ?? [];
    return former && present ? withChanges(present, former, profile) : profile;
  });
  const added = now.profiles.filter(({ id }) => !before.has(id) && !here.has(id));
  const profiles = [...kept, ...added];
  // The last profile that was left here has been deleted elsewhere.
  if (!profiles.length) return draftOf(now);
  const defaultId = edited.defaultId === stored.defaultId ? now.defaultId : edited.defaultId;
  return { stored: now, edited: { profiles, defaultId: profileIn({ profiles, defaultId }, defaultId).id } };
}

const byId = ({ profiles }: StoredProfiles) => new Map(profiles.map(profile => [profile.id, profile]));

/** A change replaces whole fields of a profile. */
const withChanges = (profile: PrintProfile, before: PrintProfile, after: PrintProfile): PrintProfile => ({
  ...profile,
  ...Object.fromEntries(
    Object.entries(after).filter(([field, value]) => value !== before[field as keyof PrintProfile]),
  ),
});
