import { lstat, mkdir, mkdtemp } from 'node:fs/promises';

/** Only this user reads it. Where all users share the temporary folder, another one may have taken the name first. */
export async function privateFolder(path: string) {
  await mkdir(path, { mode: 0o700, recursive: true }).catch(() => {});
  return (await isPrivate(path)) ? path : mkdtemp(`${path}-`);
}

export async function isPrivate(path: string) {
  const found = await lstat(path);
  const user = process.getuid?.();
  return found.isDirectory() && (user === undefined || (found.uid === user && (found.mode & 0o077) === 0));
}
