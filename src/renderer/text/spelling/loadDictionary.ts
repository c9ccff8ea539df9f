import type * as Hunspell from 'hunspell-asm';
// Its other build breaks in bundlers.
// @ts-expect-error: this one has no types
import * as library from 'hunspell-asm/dist/cjs/index.js';
import { SPELL_FILES } from '../../../bridge/spelling';
import type { SpellDictionary } from '../../../core/spelling/speller';
import { loadOnce } from '../../pdf/workers/loadOnce';

const engine = loadOnce(() => (library as typeof Hunspell).loadModule());

async function readFile(name: string) {
  const response = await fetch(`${location.origin}/${SPELL_FILES}/${name}`);
  if (!response.ok) throw new Error(`the dictionary file ${name} is missing`);
  return new Uint8Array(await response.arrayBuffer());
}

/** The program's own, or one that the user has added: their files lie side by side. */
export async function loadDictionary(code: string): Promise<SpellDictionary> {
  const [hunspell, aff, dic] = await Promise.all([engine(), readFile(`${code}.aff`), readFile(`${code}.dic`)]);
  const id = crypto.randomUUID();
  const files = [hunspell.mountBuffer(aff, `${id}.aff`), hunspell.mountBuffer(dic, `${id}.dic`)] as const;
  const dictionary = hunspell.create(...files);
  // It has read them.
  for (const file of files) hunspell.unmount(file);
  const composed = (word: string) => word.normalize('NFC');
  return {
    spell: word => dictionary.spell(composed(word)),
    suggest: word => dictionary.suggest(composed(word)),
    addWord: word => dictionary.addWord(composed(word)),
  };
}
