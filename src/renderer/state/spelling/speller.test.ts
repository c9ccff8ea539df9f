import { beforeEach, expect, test, vi } from 'vitest';
import type { SpellerSetup } from '../../text/spelling/spellerMembers';
import { personalDictionary } from './settings';
import { loadFrenchSpeller, loadSpeller, loadSpellerFor, saveSpellSettings, setPersonalDictionary } from './speller';

/** Knows one word, and what is added. */
const worker = vi.hoisted(() => ({ asked: [] as unknown[], missing: [] as string[], by: [] as readonly string[] }));
// Vitest moves this call above the imports, so the factory can use `worker` only because
// `vi.hoisted` makes it earlier still.
vi.mock('../../text/spelling/askKeeper', () => ({
  async askKeeper(name: string, ...values: unknown[]) {
    if (name === 'added') return ['fr_CH'];
    if (name === 'prepare') return (values[0] as string[]).filter(code => !worker.missing.includes(code));
    const [{ personal, dictionaries }, words] = values as [SpellerSetup, string[]];
    worker.asked.push(words);
    worker.by = dictionaries;
    return words.filter(word => word !== 'juste' && !personal.includes(word));
  },
}));
beforeEach(() => {
  localStorage.clear();
  // Clearing the storage fires no event in the page that does it. Without this one, spellers and
  // words of the test before would be kept.
  dispatchEvent(new StorageEvent('storage', { key: null }));
  Object.assign(worker, { asked: [], missing: [] });
});

test('a known word costs no question, an added one is right at once, here and in recognised text', async () => {
  const speller = await loadSpeller();
  const french = await loadFrenchSpeller();
  expect([...(await speller.misspelled(['juste', 'Orbenval', 'fuax']))]).toEqual(['Orbenval', 'fuax']);
  expect([...(await speller.misspelled(['fuax', 'juste']))]).toEqual(['fuax']);
  expect(worker.asked).toHaveLength(1);

  // Not awaited, so that words are added while the question is out. The speller then finds another
  // list than the one it asked with, and asks again.
  const early = speller.misspelled(['Sivu']);
  await french.addWord(' Orbenval');
  await speller.addWord('Sivu');
  expect([...(await early)]).toEqual([]);
  // `Orbenval` was remembered as wrong: a new list of words drops such verdicts and keeps the
  // right ones.
  for (const each of [speller, french]) expect([...(await each.misspelled(['juste', 'Orbenval']))]).toEqual([]);
  expect(personalDictionary()).toEqual(['Orbenval', 'Sivu']);

  setPersonalDictionary(['Sivu', ' Sivu ', '']);
  expect([...(await (await loadSpeller()).misspelled(['Orbenval', 'Sivu']))]).toEqual(['Orbenval']);
});

test('another tab’s change brings a new speller, and a lost dictionary those of the language', async () => {
  const before = await loadSpeller();
  const told = vi.fn();
  addEventListener('ostrel-spell-settings', told, { once: true });
  dispatchEvent(new StorageEvent('storage', { key: 'ostrel.orthographe.exclus' }));
  expect(told).toHaveBeenCalledOnce();
  expect(await loadSpeller()).not.toBe(before);

  saveSpellSettings({ asYouType: true, color: null, dictionaries: ['pl_PL'], chosen: true });
  worker.missing = ['pl_PL'];
  expect((await loadSpeller()).empty).toBe(false);
  worker.missing = ['pl_PL', 'fr', 'fr_CH'];
  // Saved again though nothing differs: this drops the speller made above, which would still have
  // its dictionaries.
  saveSpellSettings({ asYouType: true, color: null, dictionaries: ['pl_PL'], chosen: true });
  expect((await loadSpeller()).empty).toBe(true);
  await expect(loadFrenchSpeller()).rejects.toThrow();
});

test('a document in another language has its own dictionary, unless there is none or the user has chosen', async () => {
  const judges = async (language: string) => {
    // Emptied so that dictionaries of an earlier question can't pass for an answer to this one.
    worker.by = [];
    await (await loadSpellerFor(language)).misspelled([`mot${language}`]);
    return worker.by;
  };
  expect(await judges('de')).toEqual(['de']);
  // No dictionary is found for `pt`, so the speller of the user's own language judges.
  expect(await judges('pt')).toEqual(['fr', 'fr_CH']);
  saveSpellSettings({ asYouType: true, color: null, dictionaries: ['es'], chosen: true });
  expect(await judges('de')).toEqual(['es']);
});

test('a dictionary judges no word in letters that its language doesn’t have, unless it was excluded', async () => {
  localStorage.setItem('ostrel.orthographe.exclus', '["мир"]');
  const speller = await loadSpeller();
  // With Latin dictionaries only, the Hebrew and Arabic words are never asked about. The Cyrillic
  // one is, because it is excluded.
  expect([...(await speller.misspelled(['שלום', 'العقد', 'мир', 'fuax']))]).toEqual(['мир', 'fuax']);
  // One dictionary in another script is enough for words in all scripts to be asked about.
  saveSpellSettings({ asYouType: true, color: null, dictionaries: ['fr', 'ar'], chosen: true });
  expect([...(await (await loadSpeller()).misspelled(['العقد']))]).toEqual(['العقد']);
});
