import { autoSpellDictionaries, BUNDLED_SPELL_DICTIONARIES } from '../../../core/spelling/dictionaries';
import type { SpellSettings } from '../../../core/spelling/spellSettings';
import { lang } from '../../i18n';
import { askSuggestions } from '../../text/spelling/askAdviser';
import type { AskedSpeller } from '../../text/spelling/askedSpeller';
import { askKeeper } from '../../text/spelling/askKeeper';
import {
  excludedWords,
  loadSpellSettings,
  personalDictionary,
  SPELL_KEYS,
  storeExcludedWords,
  storePersonalWords,
  storeSpellSettings,
} from './settings';

let loading: Promise<AskedSpeller> | undefined;
let french: Promise<AskedSpeller> | undefined;

/** The user's words, which all spellers of the page share. Each list is a new one. */
let personal: readonly string[] | undefined;
const personalWords = () => {
  personal ??= personalDictionary();
  return personal;
};

/** By the user's settings. All callers share one, until the settings or the word lists change. */
export function loadSpeller(): Promise<AskedSpeller> {
  loading ??= createAsked();
  const load = loading;
  load.catch(() => {
    if (load === loading) loading = undefined;
  });
  return load;
}

/** For a document in this language, which its own dictionaries judge unless the user has chosen some. */
export async function loadSpellerFor(language: string): Promise<AskedSpeller> {
  if (language === lang || loadSpellSettings().chosen) return loadSpeller();
  const speller = await createAutomatic(language);
  return speller.empty ? loadSpeller() : speller;
}

/** For words that were recognised: French and the user's own words, whatever the settings. */
export function loadFrenchSpeller(): Promise<AskedSpeller> {
  french ??= createFrench();
  const load = french;
  load.catch(() => {
    if (load === french) french = undefined;
  });
  return load;
}

/** After each change of the settings, the word lists or the dictionaries. */
export function spellerChanged() {
  [loading, french, personal] = [undefined, undefined, undefined];
  dispatchEvent(new Event('ostrel-spell-settings'));
}

// Another tab has changed them, or all settings were removed.
addEventListener('storage', ({ key }) => {
  if (key === null || SPELL_KEYS.includes(key)) spellerChanged();
});

const changing =
  <Value>(store: (value: Value) => void) =>
  (value: Value) => {
    store(value);
    spellerChanged();
  };
export const saveSpellSettings = changing<SpellSettings>(storeSpellSettings);
export const setPersonalDictionary = changing<readonly string[]>(storePersonalWords);
export const setExcludedWords = changing<readonly string[]>(storeExcludedWords);

async function createAsked() {
  const { dictionaries, chosen } = loadSpellSettings();
  const codes = chosen ? await askKeeper('prepare', dictionaries) : [];
  return codes.length ? asked(codes, excludedWords()) : createAutomatic(lang);
}

async function createAutomatic(language: string) {
  const available = [...BUNDLED_SPELL_DICTIONARIES, ...(await askKeeper('added').catch(() => []))];
  return asked(await askKeeper('prepare', autoSpellDictionaries(language, available)), excludedWords());
}

async function createFrench() {
  const codes = await askKeeper('prepare', ['fr']);
  if (!codes.length) throw new Error('the French dictionary is missing');
  return asked(codes, []);
}

function writesLatin(code: string) {
  const [language = ''] = code.split(/[_-]/);
  return new Intl.Locale(language).maximize().script === 'Latn';
}

function asked(dictionaries: readonly string[], excluded: readonly string[]): AskedSpeller {
  let by = personalWords();
  let wrong = new Map<string, boolean>();
  let suggested = new Map<string, Promise<readonly string[]>>();

  const isLatinOnly = dictionaries.every(writesLatin);
  /** A French dictionary says nothing of Arabic or Greek: each word would be wrong. */
  const knowsScript = (word: string) => !isLatinOnly || /\p{Script=Latin}/u.test(word);

  /** Words that were added since are right now, and may be meant. */
  function setup() {
    const now = personalWords();
    if (by !== now) {
      by = now;
      wrong = new Map([...wrong].filter(([, isWrong]) => !isWrong));
      suggested = new Map();
    }
    return { dictionaries, personal: by, excluded };
  }

  async function misspelled(words: readonly string[]): Promise<ReadonlySet<string>> {
    const asking = setup();
    const verdicts = wrong;
    const unknown = words.filter(word => !verdicts.has(word) && (knowsScript(word) || excluded.includes(word)));
    const found = new Set(unknown.length ? await askKeeper('misspelled', asking, unknown) : []);
    // A word was added meanwhile.
    if (asking.personal !== personalWords()) return misspelled(words);
    for (const word of unknown) verdicts.set(word, found.has(word));
    return new Set(words.filter(word => verdicts.get(word)));
  }

  return {
    empty: dictionaries.length === 0,
    misspelled,
    suggestions(word) {
      const asking = setup();
      const lists = suggested;
      const list = lists.get(word) ?? askSuggestions(asking, word);
      lists.set(word, list);
      list.catch(() => lists.delete(word));
      return list;
    },
    async addWord(word) {
      const added = word.trim();
      const words = personalDictionary();
      if (!added || words.includes(added)) return;
      personal = [...words, added];
      storePersonalWords(personal);
    },
  };
}
