import { languageOfText } from '../../../../core/ocr/languages/languageOfText';
import { ocrDocumentLanguage } from '../../../../core/ocr/languages/ocrLanguages';
import { prepare } from '../../../../core/search/prepare';
import { textOf } from '../../../pdf/reading/search';
import { documentState, sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';

const PAGES_READ = 3;

/**
 * The document's language, such as "fr", by the words of its first pages. What files say of it is often that of a
 * program.
 */
export async function documentLanguage(app: AppWindow): Promise<string | undefined> {
  const sourceOf = app.get(sourceLookup);
  const texts = app
    .get(documentState)
    .pages.slice(0, PAGES_READ)
    .map(async ({ sourceId, pageIndex }) => {
      const source = sourceOf(sourceId);
      return source ? prepare(await textOf(source.pdf, pageIndex)).display : '';
    });
  const found = languageOfText((await Promise.all(texts.map(text => text.catch(() => '')))).join('\n'));
  return found && ocrDocumentLanguage(found).split('-')[0];
}
