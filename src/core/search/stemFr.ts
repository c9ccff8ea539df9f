// The Snowball stemmer for French. In the working form of a word, U, I and Y are vowels that count as consonants, and
// He and Hi stand for ë and ï.

const VOWELS = 'aeiouyâàëéêèïîôûù';
const isVowel = (letter?: string) => !!letter && VOWELS.includes(letter);

/** Where each region of the word begins. */
type Regions = Record<'rv' | 'r1' | 'r2', number>;

const list = (words: string) => words.split(/\s+/).sort((a, b) => b.length - a.length);
/** The lists have their longest entries first. */
const longest = (word: string, suffixes: readonly string[], from = 0) =>
  suffixes.find(suffix => word.endsWith(suffix) && word.length - suffix.length >= from);
const cut = (word: string, count: number) => word.slice(0, word.length - count);
/** The word without the suffix, if that lies in the region. */
const without = (word: string, suffix: string, from: number) =>
  longest(word, [suffix], from) ? cut(word, suffix.length) : undefined;

function prelude(word: string) {
  let marked = '';
  for (const [index, letter] of word.split('').entries()) {
    const [before, after] = [marked.at(-1), word[index + 1]];
    const isConsonant =
      ('ui'.includes(letter) && isVowel(before) && isVowel(after)) ||
      (letter === 'y' && (isVowel(before) || isVowel(after))) ||
      (letter === 'u' && before === 'q');
    marked += isConsonant ? letter.toUpperCase() : letter === 'ë' ? 'He' : letter === 'ï' ? 'Hi' : letter;
  }
  return marked;
}

function afterVowelConsonant(word: string, from: number) {
  for (let at = from + 1; at < word.length; at++) if (isVowel(word[at - 1]) && !isVowel(word[at])) return at + 1;
  return word.length;
}

function regions(word: string): Regions {
  const r1 = afterVowelConsonant(word, 0);
  const laterVowel = word.split('').findIndex((letter, index) => index > 0 && isVowel(letter));
  const startsLate = (isVowel(word[0]) && isVowel(word[1])) || /^(par|col|tap)/.test(word);
  return { rv: startsLate ? 3 : laterVowel + 1 || word.length, r1, r2: afterVowelConsonant(word, r1) };
}

/** A remaining suffix goes if it lies in R2, and gives way to `instead` if not. */
const reduce = (word: string, suffix: string, r2: number, instead: string) =>
  word.endsWith(suffix) ? (without(word, suffix, r2) ?? cut(word, suffix.length) + instead) : undefined;

const withoutIc = (word: string, r2: number) => reduce(word, 'ic', r2, 'iqU') ?? word;

function afterEment(word: string, { rv, r1, r2 }: Regions) {
  const bare = without(word, 'iv', r2);
  if (bare !== undefined) return without(bare, 'at', r2) ?? bare;
  if (longest(word, ['eus'], r1)) return reduce(word, 'eus', r2, 'eux') as string;
  if (longest(word, ['abl', 'iqU'], r2)) return cut(word, 3);
  return longest(word, ['ièr', 'Ièr'], rv) ? `${cut(word, 3)}i` : word;
}

/** What stands before the suffix, and the regions. Nothing leaves the word as it is. */
type Action = (stem: string, regions: Regions) => string | false | undefined;

const inR2 =
  (then: Action): Action =>
  (stem, regions) =>
    stem.length >= regions.r2 && then(stem, regions);

/** Nouns, adjectives and adverbs. What `isVerb` leaves goes on to the endings of verbs. */
const STEP1: readonly (readonly [suffixes: string, action: Action, isVerb?: true])[] = [
  ['ance iqUe isme able iste eux ances iqUes ismes ables istes', inR2(stem => stem)],
  ['atrice ateur ation atrices ateurs ations', inR2((stem, { r2 }) => withoutIc(stem, r2))],
  ['logie logies', inR2(stem => `${stem}log`)],
  ['usion ution usions utions', inR2(stem => `${stem}u`)],
  ['ence ences', inR2(stem => `${stem}ent`)],
  ['ement ements', (stem, regions) => stem.length >= regions.rv && afterEment(stem, regions)],
  [
    'ité ités',
    inR2((stem, { r2 }) => reduce(stem, 'abil', r2, 'abl') ?? without(stem, 'iv', r2) ?? withoutIc(stem, r2)),
  ],
  ['if ive ifs ives', inR2((stem, { r2 }) => (longest(stem, ['at'], r2) ? withoutIc(cut(stem, 2), r2) : stem))],
  ['eaux', stem => `${stem}eau`],
  ['aux', (stem, { r1 }) => stem.length >= r1 && `${stem}al`],
  ['euse euses', (stem, { r1, r2 }) => (stem.length >= r2 ? stem : stem.length >= r1 && `${stem}eux`)],
  ['issement issements', (stem, { r1 }) => stem.length >= r1 && !isVowel(stem.at(-1)) && stem],
  ['amment', (stem, { rv }) => stem.length >= rv && `${stem}ant`, true],
  ['emment', (stem, { rv }) => stem.length >= rv && `${stem}ent`, true],
  ['ment ments', (stem, { rv }) => stem.length > rv && isVowel(stem.at(-1)) && stem, true],
];

const RULES = new Map(STEP1.flatMap(([suffixes, ...rule]) => list(suffixes).map(suffix => [suffix, rule] as const)));
const STANDARD = list([...RULES.keys()].join(' '));

function standardSuffix(word: string, regions: Regions) {
  const suffix = longest(word, STANDARD) ?? '';
  const [action, isVerb] = RULES.get(suffix) ?? [];
  const changed = action?.(cut(word, suffix.length), regions);
  return { word: changed || word, ok: !!changed && !isVerb };
}

const I_VERB = list(`îmes ît îtes i ie ies ir ira irai iraIent irais irait iras irent irez iriez irions irons iront is
  issaIent issais issait issant issante issantes issants isse issent isses issez issiez issions issons it`);
const VERB_ER = list('é ée ées és èrent er era erai eraIent erais erait eras erez eriez erions erons eront ez iez');
const VERB_A = list('âmes ât âtes a ai aIent ais ait ant ante antes ants as asse assent asses assiez assions');
const VERB = list([...VERB_ER, ...VERB_A, 'ions'].join(' '));
const RESIDUAL = list('ion ier ière Ier Ière e');

function iVerbSuffix(word: string, { rv }: Regions) {
  const suffix = longest(word, I_VERB, rv);
  const stem = cut(word, suffix?.length ?? 0);
  return suffix && stem.length > rv && !isVowel(stem.at(-1)) && !stem.endsWith('H') ? stem : undefined;
}

function verbSuffix(word: string, { rv, r2 }: Regions) {
  const suffix = longest(word, VERB, rv);
  if (!suffix || suffix === 'ions') return suffix && without(word, suffix, r2);
  const stem = cut(word, suffix.length);
  return VERB_A.includes(suffix) ? (without(stem, 'e', rv) ?? stem) : stem;
}

function residualSuffix(plural: string, { rv, r2 }: Regions) {
  const word = plural.replace(/(?<=Hi|[^aiouès])s$/, '');
  const suffix = longest(word, RESIDUAL, rv);
  if (!suffix) return word;
  const stem = cut(word, suffix.length);
  if (suffix === 'ion') return stem.length >= r2 && stem.length > rv && /[st]$/.test(stem) ? stem : word;
  return suffix === 'e' ? stem : `${stem}i`;
}

const LAST_ACCENT = new RegExp(`[éè](?=[^${VOWELS}]+$)`);

/** Long documents say the same words again and again. */
const known = new Map<string, string>();
const MOST_KNOWN = 50_000;

/** What the words of one family have in common: "délibération" and "délibérés" give "déliber". */
export function stemFr(text: string): string {
  const stem = known.get(text) ?? stemOf(text);
  if (known.size >= MOST_KNOWN) known.clear();
  known.set(text, stem);
  return stem;
}

function stemOf(text: string): string {
  const lower = text.normalize('NFC').toLowerCase();
  if (!/^\p{L}{3,}$/u.test(lower)) return lower;
  const marked = prelude(lower);
  const parts = regions(marked);
  const { word, ok } = standardSuffix(marked, parts);
  const shortened = ok ? word : (iVerbSuffix(word, parts) ?? verbSuffix(word, parts));
  return (shortened?.replace(/Y$/, 'i').replace(/ç$/, 'c') ?? residualSuffix(word, parts))
    .replace(/(?:enn|onn|ett|ell|eill)$/, doubled => cut(doubled, 1))
    .replace(LAST_ACCENT, 'e')
    .replaceAll('He', 'ë')
    .replaceAll('Hi', 'ï')
    .replaceAll('H', '')
    .toLowerCase();
}
