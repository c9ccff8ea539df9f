import { readdir, realpath, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, posix, win32 } from 'node:path';

export interface FontFolders {
  /** Of two equal faces, the one in the earlier folder is used. */
  paths: string[];
  /** Their subfolders hold fonts too. Not so on Windows, which keeps removed fonts in one. */
  nested: boolean;
}

const FONT_FILE = /\.(ttf|otf|ttc)$/i;

/** Where fonts are installed: for everyone, then for this user alone. */
export function fontFolders(platform = process.platform, env = process.env): FontFolders {
  if (platform === 'win32') {
    const paths = [win32.join(env.WINDIR || 'C:\\Windows', 'Fonts')];
    if (env.LOCALAPPDATA) paths.push(win32.join(env.LOCALAPPDATA, 'Microsoft\\Windows\\Fonts'));
    return { paths, nested: false };
  }
  const home = (folder: string) => posix.join(homedir(), folder);
  const data = env.XDG_DATA_HOME || home('.local/share');
  const paths =
    platform === 'darwin'
      ? ['/System/Library/Fonts', '/Library/Fonts', home('Library/Fonts')]
      : ['/usr/share/fonts', '/usr/local/share/fonts', posix.join(data, 'fonts'), home('.fonts')];
  return { paths, nested: true };
}

/** The paths named like font files, in the same order at every start. A folder that can't be listed has none. */
export async function findFontFiles({ paths, nested }: FontFolders): Promise<string[]> {
  const files: string[] = [];
  // A link may lead to a folder that was seen already, or to one above itself.
  const seen = new Set<string>();

  async function visit(folder: string) {
    const real = await realpath(folder).catch(() => folder);
    if (seen.has(real)) return;
    seen.add(real);

    const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
    for (const entry of entries.sort((a, b) => (a.name < b.name ? -1 : 1))) {
      const path = join(folder, entry.name);
      // What a link leads to counts. A pipe would never answer.
      const kind = entry.isSymbolicLink() ? await stat(path).catch(() => null) : entry;
      if (kind?.isFile() && FONT_FILE.test(entry.name)) files.push(path);
      else if (kind?.isDirectory() && nested) await visit(path);
    }
  }

  for (const folder of paths) await visit(folder);
  return files;
}
