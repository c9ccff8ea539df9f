import { rangeText } from '../../pages/combining/fileRange';

const MOST = 10;

const isPage = (name: string | number) => /^[1-9]\d*$/.test(`${name}`);

/** What a sentence can name without becoming too long to read. Pages that follow each other are told as "4-12". */
export function shownList(names: readonly (string | number)[]) {
  const shown = names.every(isPage) ? rangeText(names.map(Number), Number.POSITIVE_INFINITY).split(', ') : names;
  return shown.slice(0, MOST).join(', ') + (shown.length > MOST ? '…' : '');
}

/** For sentences that name pages. */
export const onPages = (names: readonly string[]) => ({ pages: shownList(names) });

/** As the user counts, for the rules whose subjects lie on pages. */
export const pageNumber = ({ page }: { page: number }) => String(page + 1);
