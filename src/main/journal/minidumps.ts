import { readdir, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';

export interface Minidump {
  path: string;
  name: string;
  at: Date;
  size: number;
}

/** The newest of what the browser has written of its crashes. */
export async function latestMinidump(folder: string): Promise<Minidump | undefined> {
  const names = await readdir(folder, { recursive: true }).catch(() => []);
  let latest: Minidump | undefined;
  for (const name of names.filter(name => /\.dmp$/i.test(name))) {
    const path = join(folder, name);
    const found = await stat(path).catch(() => undefined);
    if (found && (!latest || found.mtime > latest.at))
      latest = { path, name: basename(name), at: found.mtime, size: found.size };
  }
  return latest;
}
