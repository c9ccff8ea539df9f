import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { ADDED_LIST, SPELL_FILES, type spellDictionaryMembers } from '../../bridge/spelling';
import { isAddedDictionary } from '../../core/spelling/dictionaries';
import { readDictionaryFiles } from '../../core/spelling/dictionaryFiles';
import { byText } from '../../shared/byText';
import { writeNewFile } from '../folders/writeNewFile';
import type { PageHandlers } from '../shell/serve';

const FOLDER = 'Dictionnaires';
const PAGES_FOLDER = `/${SPELL_FILES}/`;

/** The spelling dictionaries that the user has added. They are kept in the profile, in UTF-8. */
export function createDictionaryFiles(profile: string) {
  const folder = join(profile, FOLDER);

  async function list() {
    const names = await readdir(folder).catch((): string[] => []);
    const codes = names.filter(name => /\.aff$/i.test(name)).map(name => name.slice(0, -4));
    return codes.filter(code => isAddedDictionary(code) && names.includes(`${code}.dic`)).sort(byText);
  }

  const handlers: PageHandlers<typeof spellDictionaryMembers> = {
    spellDictionariesList: list,
    async spellDictionariesAdd(_caller, files) {
      const { code, aff, dic } = readDictionaryFiles(files);
      await mkdir(folder, { recursive: true });
      await writeNewFile(folder, `${code}.aff`, aff, true);
      await writeNewFile(folder, `${code}.dic`, dic, true);
      return code;
    },
    async spellDictionariesRemove(_caller, code) {
      if (!isAddedDictionary(code)) return;
      for (const name of [`${code}.aff`, `${code}.dic`]) await rm(join(folder, name), { force: true });
    },
  };

  return {
    handlers,
    /** The program's own dictionaries are among its pages; the added ones seem to lie beside them. */
    async read(path: string) {
      if (!path.startsWith(PAGES_FOLDER)) return null;
      const name = path.slice(PAGES_FOLDER.length);
      if (name === ADDED_LIST) return Buffer.from(JSON.stringify(await list()));
      const isTheirs = /\.(?:aff|dic)$/.test(name) && isAddedDictionary(name.slice(0, -4));
      return isTheirs ? readFile(join(folder, name)).catch(() => null) : null;
    },
  };
}
