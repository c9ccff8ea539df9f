import type * as Hunspell from 'hunspell-asm';
// Its other build breaks in bundlers.
// @ts-expect-error: this one has no types
import * as library from 'hunspell-asm/dist/cjs/index.js';
import { ADDED_LIST, SPELL_FILES } from '../../../bridge/spelling';
import type { SpellDictionary } from '../../../core/spelling/speller';

async function fetchFile(name: string) {
  const response = await fetch(`${location.origin}/${SPELL_FILES}/${name}`);
  if (!response.ok) throw new Error(`the dictionary file ${name} is missing`);
  return response;
}
const readFile = async (name: string) => new Uint8Array(await (await fetchFile(name)).arrayBuffer());

/** The codes of the dictionaries that the user has added. */
export const listAdded = async (): Promise<string[]> => (await fetchFile(ADDED_LIST)).json();

/** The program's own, or one that the user has added: their files lie side by side. */
export async function loadDictionary(code: string) {
  const [aff, dic] = await Promise.all([readFile(`${code}.aff`), readFile(`${code}.dic`)]);
  return openDictionary(aff, dic);
}

/** In an engine of its own: its memory goes with it, and one that fails harms no other. */
export async function openDictionary(aff: Uint8Array, dic: Uint8Array): Promise<SpellDictionary> {
  const engine = await (library as typeof Hunspell).loadModule();
  const files = [engine.mountBuffer(aff, 'words.aff'), engine.mountBuffer(dic, 'words.dic')] as const;
  const { spell, suggest } = engine.create(...files);
  // The engine has read these files.
  for (const file of files) engine.unmount(file);
  return { spell, suggest };
}
