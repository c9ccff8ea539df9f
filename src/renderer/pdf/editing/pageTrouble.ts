import { Signal } from '../../../shared/signal';

/** The sentence for the user, with the number that the page has in the document. */
type Sentence = (page: number) => string;

const troubles = new Signal<[sourceId: string, pageIndex: number, sentence: Sentence]>();

/** What stands behind a page that stays as it was, although the user has edited it or wants to. */
export const onPageTrouble = troubles.on;

export function tellTrouble(error: unknown, ...trouble: [sourceId: string, pageIndex: number, sentence: Sentence]) {
  console.error(error);
  troubles.emit(...trouble);
}
