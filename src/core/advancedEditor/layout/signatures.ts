// Place, date, function and name at the end of a text stay together, and never stand on a page without any of it.
import type { TextBlock } from '../../text/lines/textBlocks';
import { isFarewell, isLong } from './beginsAnew';
import { fromTop, highOf, lowOf } from './columns';
import type { Extents } from './pushes';

interface Text extends Extents {
  block: TextBlock;
}

export interface Signature<Item extends Text> {
  texts: readonly Item[];
  /** The end of what is signed. */
  above: Item;
}

const MADE = /^(?:fait (?:à|en|pour)|signé|done|signed|geschehen|ausgefertigt|hecho|firmado)(?!\p{L})/iu;
/** « Brest, le 12 mars 2027 ». */
const DATED = /^(?:À |En )?\p{Lu}[\p{L}’' -]+, (?:le |den |a )?\d{1,2}\b.{0,20}\d{4}$/u;
/** « Pour le maire, » */
const SIGNING = /^(?:Pour (?:le|la|les|l['’])|Le|La|Les|L['’]|Der|Die|The|El) ?\p{L}.{2,60},$/u;
const SIGNATORY =
  /^(?:Pour (?:le|la|les|l['’])|Le|La|Les|L['’]) ?(?:maire|adjoint|préfet|président|direct|chef|responsable|secrétaire|trésori|gérant|notaire|bailleu?r|preneu|locataire|propriétaire|vendeu|acquéreu|acheteu|prestataire|client|employeu|salarié|mandataire|parties)[^.;:]{0,60}$/iu;
/** Such lines below a signature are no part of it. */
const AFTER =
  /^(?:copie|ampliation|annexe|pièce|pj\b|p\. ?j\.|destinataire|affiché|notifié|transmis|publié|nb\b|n\. ?b\.|ps\b|p\. ?s\.|cc\b|anlage|encl|anexo)/i;
/** In letters: what is longer, and ends as a sentence does, is text. */
const SENTENCE = 40;
/** More texts than that are something else, such as a list. */
const MOST = 12;

const wordsOf = ({ block }: Text) => block.flowText.trim();
const isSentence = (text: Text) => /[.;:!?]$/.test(wordsOf(text)) && wordsOf(text).length > SENTENCE;

export function signaturesIn<Item extends Text>(items: readonly Item[]): Signature<Item>[] {
  const texts = fromTop(items);
  const signatures: Signature<Item>[] = [];
  for (let at = 1; at < texts.length; at++) {
    const [above, first] = texts.slice(at - 1, at + 1) as [Item, Item];
    const words = wordsOf(first);
    const isCertain = MADE.test(words) || isFarewell(above);
    // Headings can look so.
    const isLikely = DATED.test(words) || SIGNING.test(words) || SIGNATORY.test(words);
    if (isLong(first) || AFTER.test(words) || !(isCertain || isLikely)) continue;
    const rest = texts.slice(at + 1);
    const end = rest.findIndex(text => isLong(text) || isSentence(text) || AFTER.test(wordsOf(text)));
    const own = [first, ...rest.slice(0, end < 0 ? undefined : end)];
    const endsText = !rest.some(isLong);
    if (own.length <= MOST && (isCertain || endsText)) signatures.push({ texts: own, above });
    at += own.length - 1;
  }
  return signatures;
}

/** In points. */
const SAME_PLACE = 3;

/** From the function down to the names: further down, a footer may follow. */
export function signersIn<Item extends Text>(items: readonly Item[]): Item[] {
  const isNear = (a: number, b: number) => Math.abs(a - b) < SAME_PLACE;
  const belongs = (text: Item, { along: [left, right], perp, block }: Item) =>
    text.block.fontSize === block.fontSize &&
    !/\d/.test(wordsOf(text)) &&
    (isNear(text.along[0], left) ||
      isNear(text.along[0] + text.along[1], left + right) ||
      isNear(text.perp[0], perp[0]));
  /** « Le vendeur », with the name below, can be smaller than the place and date. */
  const isNamed = (text: Item) => SIGNATORY.test(wordsOf(text).split('\n')[0] ?? '');
  return signaturesIn(items).flatMap(({ texts }) => {
    const own = texts.slice(0, 1);
    for (const text of texts.slice(1)) if (isNamed(text) || own.some(other => belongs(text, other))) own.push(text);
    return own;
  });
}

/** In points: so far below its last line, or above its first one, a frame for a stamp may begin. */
const [BELOW, ABOVE] = [30, 14];
const HIGHEST = 200;

/** Whether something stands beside a signature, or between its lines. */
export function standsIn({ texts }: Signature<Text>, { perp: [low, high] }: Extents): boolean {
  const [bottom, top] = [lowOf(texts), highOf(texts)];
  return high - low < HIGHEST && high < top + ABOVE && high > bottom - BELOW;
}
