import { renameSync } from 'node:fs';
import { join } from 'node:path';
import type { recentFileMembers } from '../../bridge/recentFiles';
import { applyRecentChange, cleanRecents, type RecentEntry } from '../../shared/recentList';
import { note } from '../journal/journal';
import { jsonFile } from '../jsonFile';
import type { PageHandlers, TellPages } from '../shell/serve';

/** The recent documents of the user: one list for all pages, which hear of every change. */
export function createRecentFiles(profile: string, tellPages: TellPages): PageHandlers<typeof recentFileMembers> {
  const file = jsonFile(join(profile, 'recents.json'));
  const found = file.read();
  let stored = Array.isArray(found);
  let list = cleanRecents(found);
  let failureNoted = false;
  if (!stored) setAside(file.path, join(profile, 'recents-illisibles.json'));

  function keep(changed: RecentEntry[]) {
    list = changed;
    stored = true;
    try {
      file.write(list, 2);
    } catch (error) {
      // The list lives on in memory, and the next change writes all of it.
      if (!failureNoted) note('AVERT', 'documents récents', `Liste non enregistrée : ${error}`);
      failureNoted = true;
    }
    tellPages('onRecentsChange', list);
    return list;
  }

  return {
    recentsGet: () => ({ list, stored }),
    recentsSeed: (_caller, copy) => (stored ? list : keep(copy)),
    recentsChange: (_caller, change, limit) => (change ? keep(applyRecentChange(list, change, limit)) : list),
  };
}

/** The next change would replace a damaged list, and with it the entries that the user had pinned. */
function setAside(path: string, kept: string) {
  try {
    renameSync(path, kept);
  } catch {
    return; // There is none.
  }
  note('AVERT', 'documents récents', `Liste illisible, mise de côté : ${kept}`);
}
