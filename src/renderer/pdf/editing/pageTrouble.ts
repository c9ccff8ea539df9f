import { Signal } from '../../../shared/signal';

/** The sentence for the user, with the number that the page has in the document. */
type Sentence = (page: number) => string;

const troubles = new Signal<[sourceId: string, pageIndex: number, sentence: Sentence]>();

/** What stands behind a page that stays as it was, although the user has edited it or wants to. */
export const onPageTrouble = troubles.on;

const told = new WeakSet<object>();

/** Several who show a page may meet the same error. */
export function tellTrouble(error: unknown, ...trouble: [sourceId: string, pageIndex: number, sentence: Sentence]) {
  if (error instanceof Error) {
    if (told.has(error)) return;
    told.add(error);
  }
  console.error(error);
  troubles.emit(...trouble);
}
