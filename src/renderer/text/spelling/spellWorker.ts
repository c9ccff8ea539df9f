// One for all tabs: a dictionary takes a third of a second to load, and some 20 MB.
import { createSpeller, type Speller } from '../../../core/spelling/speller';
import { createAnswerer } from '../../../shared/workerCalls';
import { loadDictionary } from './loadDictionary';
import type { SpellerSetup, SpellKeeper } from './spellerMembers';

const spellers = new Map<string, Promise<{ speller: Speller; codes: string[] }>>();

function spellerFor(setup: SpellerSetup) {
  const key = JSON.stringify(setup);
  const known = spellers.get(key) ?? load(setup);
  spellers.set(key, known);
  return known;
}

async function load({ dictionaries: asked, personal, excluded }: SpellerSetup) {
  const loaded = await Promise.all(
    asked.map(async code => {
      const dictionary = await loadDictionary(code).catch(() => undefined);
      return dictionary ? [{ code, dictionary }] : [];
    }),
  );
  const dictionaries = loaded.flat();
  const speller = createSpeller(
    dictionaries.map(({ dictionary }) => dictionary),
    personal,
    excluded,
  );
  return { speller, codes: dictionaries.map(({ code }) => code) };
}

const keeper: SpellKeeper = {
  prepare: async setup => (await spellerFor(setup)).codes,
  async misspelled(setup, words) {
    const { speller } = await spellerFor(setup);
    return words.filter(word => speller.isMisspelled(word));
  },
  suggestions: async (setup, word) => (await spellerFor(setup)).speller.suggestions(word),
};

addEventListener('connect', event => {
  const [port] = (event as MessageEvent).ports;
  if (!port) return;
  const answer = createAnswerer<SpellKeeper>(keeper, reply => port.postMessage(reply));
  port.onmessage = ({ data }) => void answer(data);
});
