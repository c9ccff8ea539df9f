/** With each term also as a title or the boxes of a form have it: « L E F E B V R E ». */
export const withLettersApart = (terms: readonly string[]) =>
  terms.flatMap(term => {
    const letters = term.match(/[\p{L}\p{N}]\p{M}*/gu) ?? [];
    return letters.length > 2 ? [term, letters.join(' ')] : [term];
  });
