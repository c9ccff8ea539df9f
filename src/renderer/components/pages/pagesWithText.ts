import type { OpenedSource } from '../../pdf/opening/openSource';
import { scanDocument, searchTerms } from '../../pdf/reading/search';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';

/** The numbers of the pages on which the text stands, from 1: of the document, or of another opened file. */
export async function pagesWithText(
  app: AppWindow,
  text: string,
  caseSensitive: boolean,
  signal?: AbortSignal,
  from?: Pick<OpenedSource, 'source' | 'pages'>,
): Promise<number[]> {
  const { pages } = from ?? app.get(documentState);
  const sourceOf = (id: string) => (from?.source.id === id ? from.source : app.doc.source(id));
  const found: number[] = [];
  await scanDocument(pages, sourceOf, searchTerms([text], { caseSensitive }), {
    onPage: (matches, page) => void (matches.length && found.push(page)),
    signal,
  });
  return found;
}
