import { afterEach, beforeEach, expect, test } from 'vitest';
import { PartedWords } from './partedWords';
import { packWords, readWordList } from './wordList';
import { setWordSource } from './wordSource';

const FRENCH =
  'commune demande contre contrepartie entête en-tête format jusqu Annemarie œuvre mairie procès verbal rédacteur';
const GERMAN = 'Verwaltung Gericht deutsch französisch';

beforeEach(() => setWordSource(() => packWords(`${FRENCH} ${GERMAN}`.split(' '))));
afterEach(() => setWordSource(null));

test.each([
  ['La com-/mune', 'La commune'],
  ['Œu-/vre', 'Œuvre'],
  ['jus-/qu’au soir', 'jusqu’au soir'],
  ['la contre-/partie', 'la contrepartie'],
  ['le procès-/verbal', 'le procès-verbal'],
  ['le Procès- /verbal', 'le Procès-verbal'],
  // Nobody knows these.
  ['d’Orben-/val', 'd’Orben-val'],
  // Both are words.
  ['un en-/tête', 'un en-tête'],
  ['forma-/t-il', 'forma-t-il'],
  ['deman-/de-t-il', 'demande-t-il'],
  ['un sous-rédac-/teur', 'un sous-rédacteur'],
  ['Jean-/Pierre', 'Jean-Pierre'],
  ['Vor-/und Nachteile', 'Vor- und Nachteile'],
  ['das Verwaltungs-/gericht', 'das Verwaltungs-gericht'],
  ['ein PDF-For-/mat', 'ein PDF-Format'],
  ['choisissez-/y la couleur', 'choisissez-y la couleur'],
  ['pre-/y postoperatorio', 'pre- y postoperatorio'],
  ['LE PROCÈS-/VERBAL', 'LE PROCÈS-VERBAL'],
  ['LA COM-/MUNE', 'LA COMMUNE'],
  ['ANNE-/MARIE', 'ANNE-MARIE'],
  ['www.orbenval.fr/contre-/partie', 'www.orbenval.fr/contre-partie'],
  ['sur contre-/partie.fr', 'sur contre-partie.fr'],
  ['écrire à com-/mune@orbenval.fr', 'écrire à com-mune@orbenval.fr'],
  ['en 2024-/2025', 'en 2024-2025'],
  ['12,50-/13,50-', '12,50- 13,50-'],
])('%s is %s', (lines, text) => {
  const [, before = '', after = ''] = /^(.*-\s*)\/(.*)$/.exec(lines) ?? [];
  const words = new PartedWords(() => [['la mairie']]);
  expect(words.join(before, after)).toBe(text);
  expect(words.jointOf(before.replace(/-\s*$/, ''), after)).toBe(words.jointOf(before, after));
});

test.each([
  [
    'as the text writes it elsewhere',
    'la mairie agro-alimentaire d’Orbenval',
    'agro-/alimentaire Orben-/val',
    'agro-alimentaire Orbenval',
  ],
  ['but halves of other lines tell nothing', 'la mairie procès-/verbal', 'procès-/verbal', 'procès-verbal'],
  [
    'German makes words of words',
    'Gericht und Verwaltung',
    'Verwaltungs-/gericht deutsch-/französisch',
    'Verwaltungsgericht deutsch-französisch',
  ],
  [
    'in a language without a list most hyphens part syllables',
    'questa deliberazione riguarda',
    'comu-/nale',
    'comunale',
  ],
])('%s', (_, page, parted, whole) => {
  const words = new PartedWords(() => page.split('/').map(line => [line]));
  const joined = parted.split(' ').map(word => words.join(...(word.split('/') as [string, string])));
  expect(joined.join(' ')).toBe(whole);
});

test('a list that is cut short is none, rather than one that is searched for ever', () => {
  const bytes = packWords(FRENCH.split(' '));
  const lists = [0, 3, 4, 8, bytes.length - 4, bytes.length - 1].map(length => readWordList(bytes.slice(0, length)));
  expect(lists).toEqual(lists.map(() => null));
});

test('a list that can’t be fetched leaves the text readable', () => {
  setWordSource(() => {
    throw new Error('the program is gone');
  });
  expect(new PartedWords(() => [['la mairie']]).join('la com-', 'mune')).toBe('la commune');
});
