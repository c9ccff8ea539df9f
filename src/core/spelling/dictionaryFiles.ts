import { t } from '../i18n';
import { isAddedDictionary, isDictionaryCode } from './dictionaries';

/** The largest that are known, the Greek and the Hungarian ones, have some 10 MB. */
const MOST_BYTES = 40 * 1024 ** 2;
const RULES_WITHIN = 65_536;

export interface NamedFile {
  name: string;
  bytes: Uint8Array;
}

export interface DictionaryFiles {
  code: string;
  /** Both in UTF-8. */
  aff: Uint8Array;
  dic: Uint8Array;
}

/** Finds the two files of a dictionary among those that the user has chosen. Fails with a sentence for him. */
export function readDictionaryFiles(files: readonly NamedFile[]): DictionaryFiles {
  if (!files.length || files.some(({ name, bytes }) => !name || !bytes.length)) {
    throw new Error(t('Fichiers illisibles.'));
  }
  const fileFor = (extension: RegExp) => files.find(({ name }) => extension.test(name.trim()));
  const [aff, dic] = [fileFor(/\.aff$/i), fileFor(/\.dic$/i)];
  if (!aff || !dic) {
    throw new Error(
      t(
        'Choisissez les deux fichiers du dictionnaire : le .aff et le .dic (même nom, par exemple « de_DE_frami.aff » et « de_DE_frami.dic »).',
      ),
    );
  }
  const [code, other] = [aff, dic].map(({ name }) =>
    name
      .trim()
      .replace(/^.*[\\/]/, '')
      .slice(0, -4),
  );
  if (!code || !isDictionaryCode(code) || other !== code) {
    throw new Error(
      t(
        'Les deux fichiers doivent porter le même nom, commencé par le code de la langue (par exemple « en_GB.aff » et « en_GB.dic »).',
      ),
    );
  }
  if (!isAddedDictionary(code)) throw new Error(t('Ce dictionnaire est déjà fourni avec le logiciel.'));
  checkContent(aff.bytes, dic.bytes);
  return { code, ...inUtf8(aff.bytes, dic.bytes) };
}

/** Of files whose encoding isn't known yet: what is looked for there is plain ASCII. */
const headOf = (bytes: Uint8Array, length: number) =>
  new TextDecoder('latin1').decode(bytes.subarray(0, length)).replace(/^ï»¿/, '');

function checkContent(aff: Uint8Array, dic: Uint8Array) {
  if (Math.max(aff.length, dic.length) > MOST_BYTES) throw new Error(t('Fichier de dictionnaire trop gros.'));
  if (!/^\s*\d+(?:\s|$)/.test(headOf(dic, 200).split(/\r?\n/, 1)[0] ?? '')) {
    throw new Error(
      t('Le fichier .dic ne commence pas par le nombre de mots : ce n’est pas un dictionnaire Hunspell.'),
    );
  }
  if (!/^(?:SET|TRY|SFX|PFX|FLAG|KEY|REP|WORDCHARS|LANG)\b/m.test(headOf(aff, RULES_WITHIN))) {
    throw new Error(t('Le fichier .aff ne contient pas de règles Hunspell.'));
  }
}

const SET_LINE = /^SET[ \t]+(\S+).*$/m;

/** The engine gets all words in UTF-8, and compares their bytes with those of its files. */
function inUtf8(aff: Uint8Array, dic: Uint8Array) {
  const named = SET_LINE.exec(headOf(aff, aff.length))?.[1];
  if (named && /^utf-?8$/i.test(named)) return { aff, dic };
  const decoder = decoderFor(named ?? 'ISO8859-1');
  const rules = decoder.decode(aff);
  // A flag is one byte there, which may be an accented letter.
  const head = /^FLAG\b/m.test(rules) ? 'SET UTF-8\n' : 'SET UTF-8\nFLAG UTF-8\n';
  const encoder = new TextEncoder();
  return { aff: encoder.encode(head + rules.replace(SET_LINE, '')), dic: encoder.encode(decoder.decode(dic)) };
}

function decoderFor(encoding: string) {
  const label = encoding
    .toLowerCase()
    .replace('microsoft-', '')
    .replace(/^tis620.*/, 'tis-620');
  try {
    return new TextDecoder(label);
  } catch (cause) {
    throw new Error(t('Ce dictionnaire est écrit dans un codage inconnu ({encoding}).', { encoding }), { cause });
  }
}
