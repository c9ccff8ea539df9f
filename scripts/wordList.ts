import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { packWords } from '../src/core/text/hyphens/wordList.ts';

interface Rule {
  kind: 'PFX' | 'SFX';
  strip: string;
  add: string;
  flags: string[];
  condition: RegExp;
}

const DICTIONARIES = ['en', 'fr', 'es', 'de'];
/** An ending may have one more, and a prefix before the word. */
const MOST_AFFIXES = 3;
const APOSTROPHE = /['’]/;

/** What makes the list. */
const SCRIPTS = ['scripts/wordList.ts', 'src/core/text/hyphens/wordList.ts'];

/** The file of all words that the dictionaries know. It is made again only when these or its scripts have changed. */
export function wordListFile(project: string): string {
  const folderOf = (code: string) => join(project, 'node_modules', `dictionary-${code}`);
  const origin = createHash('sha256');
  for (const code of DICTIONARIES) origin.update(readFileSync(join(folderOf(code), 'package.json')));
  for (const script of SCRIPTS) origin.update(readFileSync(join(project, script)));
  const file = join(project, 'dist/words', `${origin.digest('hex').slice(0, 16)}.words`);
  if (existsSync(file)) return file;
  const words = new Set<string>();
  // English comes first: only its words have a British spelling too.
  for (const code of DICTIONARIES) {
    const [rules, entries] = ['aff', 'dic'].map(kind => readFileSync(join(folderOf(code), `index.${kind}`), 'utf8'));
    addWords(words, rules as string, entries as string);
    if (code === 'en') addBritish(words);
  }
  mkdirSync(dirname(file), { recursive: true });
  // A build that is broken off leaves no half of it under this name.
  const unfinished = `${file}.${process.pid}`;
  writeFileSync(unfinished, packWords(words));
  renameSync(unfinished, file);
  return file;
}

const OUR =
  'arm|behavi|cand|clam|col|endeav|fav|ferv|flav|harb|hon|hum|lab|neighb|od|ranc|rig|rum|savi|splend|tum|val|vap|vig';
/** The English dictionary spells as Americans do. */
const BRITISH: readonly (readonly [american: RegExp, british: string])[] = [
  [/(?<=..)iz(?=(?:e[drs]?|ers|ing|ations?|able)$)/, 'is'],
  [/yz(?=(?:e[drs]?|ing)$)/, 'ys'],
  [new RegExp(`(?<=^(?:dis|en|un)?(?:${OUR}))or`), 'our'],
  [/(?<=[a-z][aeiou])l(?=(?:ed|ers?|ing)$)/, 'll'],
];

export function addBritish(words: Set<string>) {
  for (const word of [...words])
    for (const [american, british] of BRITISH) if (american.test(word)) words.add(word.replace(american, british));
}

/** All forms of the words of a Hunspell dictionary, but for those with an apostrophe: of them the parts. */
export function addWords(words: Set<string>, affixes: string, entries: string) {
  const lines = affixes.split('\n').map(line => line.trim().split(/\s+/));
  const option = (name: string) => lines.find(([first]) => first === name)?.[1];
  const flagsOf = (text = '') => text.match(option('FLAG') === 'long' ? /../gu : /./gu) ?? [];
  const unfinished = new Set(['NEEDAFFIX', 'ONLYINCOMPOUND', 'FORBIDDENWORD'].map(option));

  const rules = new Map<string, Rule[]>();
  for (const [kind, flag = '', strip = '', added = '', condition] of lines) {
    if (kind !== 'SFX' && kind !== 'PFX') continue;
    const known = rules.get(flag);
    // The first line of each flag tells only how many there are.
    if (!known) rules.set(flag, []);
    const [add = '', flags] = added.split('/');
    if (!known || condition === undefined || /['’-]/.test(add)) continue;
    known.push({
      kind,
      strip: strip === '0' ? '' : strip,
      add: add === '0' ? '' : add,
      flags: flagsOf(flags),
      condition: new RegExp(kind === 'SFX' ? `${condition}$` : `^${condition}`, 'u'),
    });
  }

  function grow(word: string, flags: readonly string[], affixes: number) {
    if (!flags.some(flag => unfinished.has(flag))) words.add(word);
    if (affixes === MOST_AFFIXES) return;
    for (const flag of flags) {
      for (const { kind, strip, add, flags: more, condition } of rules.get(flag) ?? []) {
        if (!condition.test(word)) continue;
        const prefixes = flags.filter(other => other !== flag && rules.get(other)?.[0]?.kind === 'PFX');
        if (kind === 'PFX') grow(add + word.slice(strip.length), more, affixes + 1);
        else grow(word.slice(0, word.length - strip.length) + add, [...more, ...prefixes], affixes + 1);
      }
    }
  }

  for (const line of entries.split('\n').slice(1)) {
    const [word = '', flags] = (line.split(/\s/, 1)[0] ?? '').split('/');
    if (!/^\p{L}[\p{L}'’-]+$/u.test(word)) continue;
    if (APOSTROPHE.test(word)) for (const part of word.split(APOSTROPHE)) words.add(part);
    else grow(word, flagsOf(flags), 0);
  }
}
