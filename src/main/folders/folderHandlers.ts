import { join } from 'node:path';
import type { folderMembers } from '../../bridge/folders';
import { checkPageRead, checkPageWrite } from '../files/pageAccess';
import type { PageHandlers } from '../shell/serve';
import type { View } from '../shell/shell';
import { inspectTargets } from './inspectTargets';
import { listFolder } from './listFolder';
import { moveToProcessed } from './moveToProcessed';
import { nameAlone } from './targetIn';
import { writeNewFile } from './writeNewFile';

export const createFolderHandlers = (refuseFollower: (page: View) => void): PageHandlers<typeof folderMembers> => ({
  async listFolder({ signal }, folder, extensions, recursive) {
    await checkPageRead(folder);
    return listFolder(folder, extensions, recursive, signal);
  },
  async writeNewFile({ view }, folder, name, bytes, overwrite) {
    refuseFollower(view);
    await checkPageWrite(join(folder, nameAlone(name)));
    return writeNewFile(folder, name, bytes, overwrite);
  },
  inspectTargets: (_caller, folder, names) => inspectTargets(folder, names),
  async moveToProcessed(_caller, path) {
    await checkPageWrite(path);
    return moveToProcessed(path);
  },
});
