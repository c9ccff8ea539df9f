const MOST_NAMED = 5;

/** For a sentence, which says how many there are. */
export const someNames = (names: readonly string[]): string =>
  names.slice(0, MOST_NAMED).join(', ') + (names.length > MOST_NAMED ? '…' : '');
