import { join } from 'node:path';
import type { folderMembers } from '../../bridge/folders';
import { checkPageRead, checkPageWrite } from '../files/pageAccess';
import type { PageHandlers } from '../shell/serve';
import type { View } from '../shell/shell';
import { createBatchResults } from './batchResults';
import { inspectTargets } from './inspectTargets';
import { listFolder, listTree } from './listFolder';
import { moveToProcessed } from './moveToProcessed';
import { nameAlone } from './targetIn';
import { tryFolder } from './tryFolder';
import { writeNewFile } from './writeNewFile';

export function createFolderHandlers(refuseFollower: (page: View) => void): PageHandlers<typeof folderMembers> {
  const results = createBatchResults();
  return {
    async listFolder({ signal }, folder, extensions, recursive) {
      await checkPageRead(folder);
      return listFolder(folder, extensions, recursive, signal);
    },
    async listTree({ signal }, folder, extensions) {
      await checkPageRead(folder);
      return listTree(folder, extensions, signal);
    },
    async writeNewFile({ view }, folder, name, bytes, overwrite) {
      refuseFollower(view);
      await checkPageWrite(join(folder, nameAlone(name)));
      return writeNewFile(folder, name, bytes, overwrite);
    },
    beginBatch({ view }, files) {
      refuseFollower(view);
      return results.begin(view, files);
    },
    async writeResult({ view }, token, folder, name, bytes, overwrite) {
      await checkPageWrite(join(folder, nameAlone(name)));
      return results.write(view, token, { folder, name, bytes, overwrite });
    },
    endBatch: ({ view }, token) => results.end(view, token),
    async tryFolder({ view }, folder) {
      refuseFollower(view);
      await checkPageWrite(join(folder, 'essai.pdf'));
      await tryFolder(folder);
    },
    inspectTargets: (_caller, folder, names) => inspectTargets(folder, names),
    async moveToProcessed(_caller, path) {
      await checkPageWrite(path);
      return moveToProcessed(path);
    },
  };
}
