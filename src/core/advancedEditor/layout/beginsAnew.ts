// Whether a page begins another letter, notice or decision: files often hold many of them, one after the other.
import type { TextBlock } from '../../text/lines/textBlocks';
import { type Extents, extentsAt } from './pushes';

interface Placed extends Extents {
  block: TextBlock;
}

/** In points. */
const SAME_PLACE = 3;
/** In lines: what stands above the first paragraph of that length is the head of its page. */
const LONG = 3;
/** In letters. */
const LEAST_PARAGRAPH = 60;
const MOST_IN_HEAD = 8;
const MOST_IN_SIGNATURE = 3;

const WORD = /\p{L}{3}/u;
const TOWN = /(?:^|, )(?:\p{Lu}{1,2}[ -])?\d{4,5} \p{Lu}[\p{L}’' -]*\d{0,2}$|\b[A-Z]{1,2}\d[A-Z\d]? \d[A-Z]{2}$/u;
const SALUTATION =
  /^(?:(?:mon |ma |mes )?ch(?:er|ère)s?|madame|monsieur|mesdames|messieurs|maître|docteur|dear|sehr geehrte[rs]?|liebe[rs]?|guten tag|hallo|hello|hi|bonjour|bonsoir|buenos días|estimad[oa]s?|muy señor)\b[^.;:]{0,80},$/i;
const SUBJECT =
  /^(?:objet|concerne|[nv]os? ?\/? ?réf|réf|betreff|betr\.|ihr zeichen|subject|re:|asunto|ref\.)[^:]{0,20}:/i;
const FAREWELL =
  /\b(?:agréer|croire|recevoir)\b[^.]*,[^.]*\b(?:mes|nos|ma|notre|l['’]\p{L}+)\b|salutations|cordialement|^fait (?:à|en|pour)(?!\p{L})|^yours |\b(?:sincerely|faithfully)\b|^(?:kind|best|with)[^.]* regards|freundliche[nm]? gr(?:ü|u)(?:ß|ss)|hochachtungsvoll|atentamente|cordial saludo/iu;

const linesOf = ({ text }: TextBlock) => text.split('\n').map(line => line.trim());
export const isLong = ({ block }: Placed) => block.lines.length >= LONG && block.flowText.length > 120;

export const isFarewell = ({ block }: Placed) => FAREWELL.test(block.flowText);

/** Letters have one in their head, also where that is the same on each page. */
export const isSalutation = ({ flowText }: TextBlock) => SALUTATION.test(flowText.trim());

const hasTown = ({ block }: Placed) => linesOf(block).some(line => TOWN.test(line));

const SIGNS: readonly ((text: Placed) => boolean)[] = [
  hasTown,
  ({ block }) => isSalutation(block),
  ({ block }) => SUBJECT.test(block.flowText.trim()),
];

/** What stands above the text of a page, and the rest: below a farewell, addresses are those of who gets a copy. */
function parted(texts: readonly Placed[]) {
  const text = texts.findIndex(item => isLong(item) || isFarewell(item));
  const end = Math.min(text < 0 ? texts.length : Math.max(1, text), MOST_IN_HEAD);
  return { head: texts.slice(0, end), rest: texts.slice(end) };
}

/** « Compte rendu », « Élève »: with which such texts begin, whoever they are about. */
function opening({ block: { flowText } }: Placed) {
  const [line = ''] = flowText.trim().split('\n');
  const [label = ''] = /^[^:]{3,40}(?=:)/.exec(line) ?? [];
  const words = (label || line).match(/\p{L}+/gu) ?? [];
  const text = words
    .slice(0, label ? undefined : 2)
    .join(' ')
    .toLowerCase();
  return WORD.test(text) ? text : undefined;
}

/** In the letters of the text, a line of its own above a paragraph. */
const isTitle = ({ block, perp }: Placed, below: Placed | undefined) =>
  block.lines.length === 1 &&
  /^\P{L}*\p{Lu}[^.!?:;,]*$/u.test(block.flowText.trim()) &&
  !!below &&
  below.block.flowText.length > LEAST_PARAGRAPH &&
  below.perp[1] < perp[0] + SAME_PLACE;

const hasTitles = (texts: readonly Placed[]) => texts.some((text, at) => isTitle(text, texts[at + 1]));

/** Forms and letters with one text: they say the same at the same places. */
function isSeries(texts: readonly Placed[], next: readonly Placed[]) {
  // Rows of a table are alike by chance.
  const isOnce = ({ block }: Placed) =>
    WORD.test(block.flowText) && texts.filter(other => other.block.flowText === block.flowText).length === 1;
  const same = texts.filter(
    text =>
      isOnce(text) &&
      next.some(
        other => other.block.flowText === text.block.flowText && Math.abs(other.perp[1] - text.perp[1]) < SAME_PLACE,
      ),
  );
  return same.length > 1;
}

/** `texts` are those of the page before, from above, and `first` all of the first page of the file. */
export function beginsAnew(
  texts: readonly Placed[],
  next: readonly Placed[],
  first: readonly TextBlock[],
  rotation: number,
): boolean {
  if (isSeries(texts, next)) return true;
  const [own, following] = [parted(texts), parted(next)];
  // A signature, or who gets a copy.
  const isRemainder = next.length <= MOST_IN_SIGNATURE && !next.some(isLong);
  const signs = isRemainder ? SIGNS.filter(sign => sign !== hasTown) : SIGNS;
  if (signs.some(sign => following.head.some(sign) && ![...own.rest, ...following.rest].some(sign))) return true;
  const farewell = texts.findLastIndex(isFarewell);
  const signature = texts.slice(farewell + 1);
  const isSigned = farewell >= 0 && signature.length > 0 && !signature.some(isLong);
  if (isSigned && !isRemainder) return true;
  const [top] = next;
  if (top && isTitle(top, next[1]) && ![texts, next].some(page => hasTitles(page.slice(1)))) return true;
  const begun = parted(
    first.map(block => ({ block, ...extentsAt(block.bbox, rotation) })).sort((a, b) => b.perp[1] - a.perp[1]),
  );
  return following.head.some(text => {
    const begins = opening(text);
    const isAlike = (other: Placed) =>
      opening(other) === begins &&
      Math.abs(other.perp[1] - text.perp[1]) < SAME_PLACE &&
      Math.abs(other.along[0] - text.along[0]) < SAME_PLACE;
    return (
      !!begins &&
      begun.head.some(isAlike) &&
      ![own, following, begun].some(({ rest }) => rest.some(other => opening(other) === begins))
    );
  });
}
