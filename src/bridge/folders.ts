import { flag, given, request } from './member';

export const folderMembers = {
  /** folder, extensions, recursive → paths in Explorer order */
  listFolder: request(given(), given(), flag).answers<unknown>(),
  /** folder, name, bytes, overwrite → name written */
  writeNewFile: request(given(), given(), given(), flag).answers<unknown>(),
  /** folder, names → names already present, free space in bytes or null */
  inspectTargets: request(given(), given()).answers<unknown>(),
  /** path → new path in the "Traités" subfolder */
  moveToProcessed: request(given()).answers<unknown>(),
};
