// What the workers of spelling do.
import { type NamedFile, readDictionaryFiles } from '../../../core/spelling/dictionaryFiles';
import { createSpeller, type Speller } from '../../../core/spelling/speller';
import { nextTask } from '../../pdf/workers/nextTask';
import { keptWhileUsed } from './keptWhileUsed';
import { listAdded, loadDictionary, openDictionary } from './loadDictionary';
import { newestFirst } from './newestFirst';
import { KEEPER_LOCK, type SpellerSetup, type SpellKeeper } from './spellerMembers';

const IDLE_MS = 5 * 60_000;
/** Longer lists of words let the questions of other tabs through. */
const TURN_MS = 20;
/** Of a dictionary that is tried. */
const SAMPLE_BYTES = 65_536;

const dictionaries = keptWhileUsed(loadDictionary, IDLE_MS);
const inTurn = newestFirst();

/** An engine that has failed may have spoilt its memory: the next question gets a new one. */
async function withSpeller<Result>(
  setup: SpellerSetup,
  ask: (speller: Speller) => Result | Promise<Result>,
): Promise<Result> {
  const loaded = await Promise.all(setup.dictionaries.map(dictionaries.get));
  try {
    return await ask(createSpeller(loaded, setup.personal, setup.excluded));
  } catch (error) {
    for (const code of setup.dictionaries) dictionaries.forget(code);
    throw error;
  }
}

function readOrNone(files: readonly NamedFile[]) {
  try {
    return readDictionaryFiles(files);
  } catch {
    return undefined;
  }
}

export const spellKeeper: SpellKeeper = {
  added: listAdded,
  async prepare(codes) {
    const loaded = await Promise.all(
      codes.map(code =>
        dictionaries.get(code).then(
          () => code,
          () => [],
        ),
      ),
    );
    return loaded.flat();
  },
  misspelled: (setup, words) =>
    withSpeller(setup, async speller => {
      const wrong: string[] = [];
      let since = performance.now();
      for (const word of words) {
        if (speller.isMisspelled(word)) wrong.push(word);
        if (performance.now() - since < TURN_MS) continue;
        await nextTask();
        since = performance.now();
      }
      return wrong;
    }),
  suggestions: (setup, word) => inTurn(() => withSpeller(setup, speller => speller.suggestions(word))),
  forget: async code => dictionaries.forget(code),
  async isUsable(files) {
    const read = readOrNone(files);
    if (!read) return true;
    const { aff, dic } = read;
    const { spell } = await openDictionary(aff, dic);
    const lines = new TextDecoder().decode(dic.subarray(0, SAMPLE_BYTES)).split(/\r?\n/).slice(1);
    return lines.some(line => {
      const [word = ''] = line.trim().split(/[/\t]/, 1);
      return word !== '' && spell(word);
    });
  },
};

/** For the worker that all tabs share. They wait for the lock that it holds until its end, of which nothing else tells. */
export const holdLock = () =>
  new Promise<void>(resolve => {
    void navigator.locks.request(KEEPER_LOCK, () => {
      resolve();
      return new Promise(() => {});
    });
  });
