// Which of the removed words are worth looking for in what is left of a document.
import { typedForm } from '../../search/normalize';
import { titlesApart } from './lettersApart';

export interface LostWord {
  /** As it stood there. */
  text: string;
  /** In the form in which texts are compared; of a number its digits and letters alone. */
  form: string;
  isNumber: boolean;
  /** It was removed in a few words, and not in a long passage. */
  isMeant: boolean;
  /** Where other text uses it as a common word, it tells nothing. */
  isCommon: boolean;
}

/** A stretch of more words is a passage, in which no single one was meant. */
const MOST_MEANT = 5;
/** Of letters in a word that is written small, and of digits in a number. */
export const LEAST = 4;
const YEAR = /^(19|20)\d\d$/;

/** They tell nobody: the small words of four languages that have enough letters, and how people are addressed. */
const EMPTY = new Set(
  `au aux avec ce ces cet cette chez comme dans de depuis des dont du elle elles en est et etre eux fait il ils je la le les
  leur leurs lors lui mais meme ne ni nos notre nous on ont ou par pas pendant peut plus pour qu que quel quelle qui sa sans
  se selon ses si soit son sont sous sur ta te tes toi ton tous tout toute toutes tres tu un une vers vos votre vous
  docteur dr m madame mademoiselle maitre me melle mlle mm mme mmes monsieur mr messieurs mesdames
  about after all also an and any are as at be been before being between but by can could does each for from had has have he
  her here his how in into is it its more most mrs ms miss no not of off only or other our out over she should sir some such
  than that the their them then there these they this those through to under until very was we were what when where which
  while who will with would you your
  aber alle als am an auch auf aus bei beim bis das dass dem den der des die diese dieser dieses doch durch ein eine einem
  einen einer eines er es frau fur gegen haben hat herr ich ihr ihre im in ist kann mit nach nicht noch nur oder ohne sehr
  sein seine sich sie sind so uber um und uns unser unter vom von vor war wenn werden wie wir wird zu zum zur zwischen
  al ante antes bajo como con cuando del desde donde dona don durante el ella ellas ellos entre era es esa ese esta este esto
  fue ha hacia hasta las lo los mas muy nuestro o para pero por porque que se senor senora ser sin sobre son su sus tambien
  una uno unos y ya`.split(/\s+/),
);

const MONTHS = new Set(
  ['fr', 'en', 'de', 'es'].flatMap(locale =>
    Array.from({ length: 12 }, (_, month) =>
      typedForm(new Date(2001, month, 9).toLocaleDateString(locale, { month: 'long' })),
    ),
  ),
);

const trimmed = (chunk: string) => chunk.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}]+$/gu, '');
export const isSmall = (word: string) => /^\p{Ll}/u.test(word);
const digitsOf = (text: string) => text.replace(/\D/g, '').length;
export const bareNumber = (text: string) => typedForm(text).replace(/[^\p{L}\p{N}@]/gu, '');

/** "GK-482-TR", also in two lines: it tells its owner with fewer digits than other numbers. */
const PLATE = /(?<![\p{L}\p{N}])\p{Lu}{2}[^\p{L}\p{N}]{0,2}\d{3}[^\p{L}\p{N}]{0,2}\p{Lu}{2}(?![\p{L}\p{N}])/gu;

/** "06 12 34 56 78", "12 mars 1975": chunks with digits that follow each other are one number, and each also stands alone. */
function numbersIn(chunks: readonly string[]): string[] {
  const numbers: string[] = [];
  let run: string[] = [];
  for (const [index, chunk] of [...chunks, ''].entries()) {
    const isBetween = run.length > 0 && MONTHS.has(typedForm(chunk)) && /\d/.test(chunks[index + 1] ?? '');
    if (/\d/.test(chunk) || isBetween) run.push(chunk);
    else {
      if (run.length > 1) numbers.push(run.join(' '));
      numbers.push(...run);
      run = [];
    }
  }
  return numbers.map(trimmed).filter(number => digitsOf(number) >= LEAST && !YEAR.test(number));
}

/** « jeanne.martin@ville.fr » names somebody, « accueil@ville.fr » doesn't. */
const NAMED_ADDRESS = /^(\p{L}+)[._-](\p{L}+)@/u;
const namesIn = (address: string) =>
  (NAMED_ADDRESS.exec(address) ?? []).slice(1).filter(({ length }) => length >= LEAST);

/** `texts` are those of the stretches. */
export function lostWords(texts: readonly string[]): LostWord[] {
  const words = new Map<string, LostWord>();
  function add(text: string, { isNumber = false, isMeant = false, isCommon = false }) {
    const form = isNumber ? bareNumber(text) : typedForm(text);
    const known = words.get(form);
    words.set(form, {
      text: known?.text ?? text,
      form,
      isNumber,
      isMeant: isMeant || !!known?.isMeant,
      isCommon: isCommon && known?.isCommon !== false,
    });
  }

  for (const text of texts.flatMap(text => [text, ...titlesApart(text)])) {
    const plates = (text.match(PLATE) ?? []).map(plate => plate.replace('-\n', '-'));
    const chunks = text
      .normalize('NFC')
      .replace(PLATE, ' ')
      .replace(/(\p{L})-\n(?=\p{Ll})/gu, '$1')
      .split(/\s+/);
    const addresses = chunks.filter(chunk => /\w@\w/.test(chunk)).map(trimmed);
    const numbers = [...plates, ...numbersIn(chunks), ...addresses];
    const all = chunks.flatMap(chunk => (/[\d@]/.test(chunk) ? [] : (chunk.match(/[\p{L}\p{M}]+/gu) ?? [])));
    const telling = all.filter(word => !EMPTY.has(typedForm(word)) && word.length > 1);
    const names = telling.filter(word => !isSmall(word));
    const isMeant = telling.length <= MOST_MEANT;
    for (const number of numbers) add(number, { isNumber: true, isMeant });
    for (const name of addresses.flatMap(namesIn)) add(name, { isMeant, isCommon: true });
    // A sentence gives its first word a capital.
    const first = all[1] && isSmall(all[1]) ? all[0] : undefined;
    for (const name of names) add(name, { isMeant, isCommon: !isMeant || name === first });
    // Beside names, small words mostly join these.
    const isCommon = !isMeant || names.length + numbers.length > 0;
    for (const word of telling) if (isSmall(word) && word.length >= LEAST) add(word, { isMeant, isCommon });
  }
  return [...words.values()];
}
