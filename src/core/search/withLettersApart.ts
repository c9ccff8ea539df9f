import { typedForm } from './normalize';

/** Letters alone, each sign by itself, and an apostrophe beside its letter. */
const PARTS = [/[\p{L}\p{N}]\p{M}*/u, /\S\p{M}*/u, /[^\s'’]\p{M}*['’]?/u];
/** Letters that many fonts draw as one sign, which some programs leave whole: « G e ff r o y ». */
const JOINED = [/(?!)/, /f[il]/, /f[fil]/, /ff?[il]|ff/];
const APART = JOINED.flatMap(({ source }) => PARTS.map(part => new RegExp(`${source}|${part.source}`, 'giu')));

const ACCENTS = new Map(
  ['\u0300`', '\u0301´', '\u0302ˆ', '\u0303˜', '\u0308¨'].map(([mark = '', sign = '']) => [mark, sign]),
);

/** Old typesetting programs draw an accent first, and its letter below: « Qu´effelec ». */
const withAccentsFirst = (term: string) =>
  term.normalize('NFD').replace(/(\p{L})([\u0300-\u0303\u0308])/gu, (_, letter, mark) => ACCENTS.get(mark) + letter);

/** With each term also as a title or the boxes of a form have it: « L E F E B V R E », « D ’ A R C ». */
export const withLettersApart = (terms: readonly string[]) =>
  terms.flatMap(term => {
    const own = [...new Set([term, withAccentsFirst(term).normalize('NFC')])];
    const [letters = [], ...others] = APART.map(part => term.match(part) ?? []);
    if (letters.length <= 2) return own;
    // "fi n" is also in « Wi-Fi nomade ».
    const forms = [letters, ...others].filter(({ length }) => length > 2).map(parts => parts.join(' '));
    return [...own, ...new Map(forms.map(form => [typedForm(form), form])).values()];
  });
