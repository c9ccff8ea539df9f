const MOST = 10;

/** What a sentence can name without becoming too long to read. */
export const shownList = (names: readonly (string | number)[]) =>
  names.slice(0, MOST).join(', ') + (names.length > MOST ? '…' : '');
