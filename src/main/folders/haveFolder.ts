import { mkdir, stat } from 'node:fs/promises';

/**
 * Makes the folder and those above it, and returns the first that was missing. Windows refuses to make the root of a drive
 * or of a share, also where it is there.
 */
export async function haveFolder(path: string): Promise<string | undefined> {
  try {
    return await mkdir(path, { recursive: true });
  } catch (error) {
    const isThere = await stat(path).then(
      found => found.isDirectory(),
      () => false,
    );
    if (isThere) return undefined;
    throw error;
  }
}
