import type { AskedSpeller } from '../../text/spelling/askedSpeller';
import { askKeeper } from '../../text/spelling/askKeeper';
import type { SpellerSetup } from '../../text/spelling/spellerMembers';
import { autoSpellDictionaries, excludedWords, loadSpellSettings, personalDictionary, rememberWord } from './settings';

let loading: Promise<AskedSpeller> | undefined;
let ready: AskedSpeller | undefined;

/** The one that is loaded, for those who don't wait. */
export const readySpeller = () => ready;

/** By the user's settings. All callers share one, until the settings or the word lists change. */
export function loadSpeller(): Promise<AskedSpeller> {
  loading ??= createAsked();
  const load = loading;
  load.then(
    speller => {
      if (load === loading) ready = speller;
    },
    () => {
      if (load === loading) loading = undefined;
    },
  );
  return load;
}

/** After each change of the settings, the word lists or the dictionaries. */
export function spellerChanged() {
  [loading, ready] = [undefined, undefined];
  dispatchEvent(new Event('ostrel-spell-settings'));
}

async function createAsked(): Promise<AskedSpeller> {
  const { dictionaries } = loadSpellSettings();
  const lists = { personal: personalDictionary(), excluded: excludedWords() };
  let setup: SpellerSetup = { dictionaries, ...lists };
  let codes = await askKeeper('prepare', setup);
  if (!codes.length) {
    setup = { dictionaries: autoSpellDictionaries(), ...lists };
    codes = await askKeeper('prepare', setup);
  }
  return asked(setup, codes.length === 0, rememberWord);
}

function asked(setup: SpellerSetup, empty: boolean, remember: (word: string) => void): AskedSpeller {
  const verdicts = new Map<string, boolean>();
  const own = new Set<string>();
  return {
    empty,
    async misspelled(words) {
      const unknown = words.filter(word => !verdicts.has(word));
      const wrong = new Set(unknown.length ? await askKeeper('misspelled', setup, unknown) : []);
      for (const word of unknown) verdicts.set(word, wrong.has(word));
      return new Set(words.filter(word => verdicts.get(word) && !own.has(word)));
    },
    suggestions: word => askKeeper('suggestions', setup, word),
    async addWord(word) {
      own.add(word);
      remember(word);
    },
  };
}
