import { useEffect, useState } from 'react';
import type { PrintSettings, StoredProfiles } from '../../bridge/printWindow';
import { core } from './core';
import { draftOf, type ProfilesDraft, rebased } from './profilesDraft';

/** The profiles as this window shows them. Those saved elsewhere appear when it gets the focus. */
export function useProfilesDraft(settings: PrintSettings) {
  const [draft, setDraft] = useState(() => draftOf(settings));
  const [{ renew, ...actions }] = useState(() => draftActions(draft, setDraft));
  useEffect(() => {
    const renewQuietly = () => void renew().catch(() => {});
    addEventListener('focus', renewQuietly);
    return () => removeEventListener('focus', renewQuietly);
  }, [renew]);
  return { draft, ...actions };
}

function draftActions(latest: ProfilesDraft, show: (draft: ProfilesDraft) => void) {
  function put(draft: ProfilesDraft) {
    latest = draft;
    show(draft);
  }
  const renew = async () => put(rebased(latest, await core.printSettings()));
  return {
    renew,
    edit: (change: (list: StoredProfiles) => StoredProfiles) =>
      put({ stored: latest.stored, edited: change(latest.edited) }),
    /** What `choose` makes of the present ones is stored. */
    async save(choose: (draft: ProfilesDraft) => StoredProfiles) {
      await renew();
      const saved = choose(latest);
      await core.savePrintProfiles(saved);
      put({ stored: { ...latest.stored, ...saved }, edited: latest.edited });
      // The core may have mended something, such as an empty name.
      await renew().catch(() => {});
    },
  };
}
