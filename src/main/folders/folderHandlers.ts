import type { folderMembers } from '../../bridge/folders';
import type { PageHandlers } from '../shell/serve';
import type { View } from '../shell/shell';
import { inspectTargets } from './inspectTargets';
import { listFolder } from './listFolder';
import { moveToProcessed } from './moveToProcessed';
import { writeNewFile } from './writeNewFile';

export const createFolderHandlers = (refuseFollower: (page: View) => void): PageHandlers<typeof folderMembers> => ({
  listFolder: ({ signal }, folder, extensions, recursive) => listFolder(folder, extensions, recursive, signal),
  writeNewFile({ view }, folder, name, bytes, overwrite) {
    refuseFollower(view);
    return writeNewFile(folder, name, bytes, overwrite);
  },
  inspectTargets: (_caller, folder, names) => inspectTargets(folder, names),
  moveToProcessed: (_caller, path) => moveToProcessed(path),
});
