import { lstat, mkdir, mkdtemp } from 'node:fs/promises';

/** Only this user reads it. Where all users share the temporary folder, another one may have taken the name first. */
export async function privateFolder(path: string) {
  await mkdir(path, { mode: 0o700 }).catch(() => {});
  const found = await lstat(path);
  const user = process.getuid?.();
  const isOurs = found.isDirectory() && (user === undefined || (found.uid === user && (found.mode & 0o077) === 0));
  return isOurs ? path : mkdtemp(`${path}-`);
}
