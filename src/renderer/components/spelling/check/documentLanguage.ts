/*
 * Finds the language of a document from the words of its first pages, and falls back on what the
 * file declares when the words don't settle it. The answer is kept in one module-wide slot, so
 * asking again for the same pages costs no reading. Languages leave here as a lower-case primary
 * code without region.
 */
import { detectLatinLanguages } from '../../../../core/ocr/languages/detectLanguage';
import { frequentWords } from '../../../../core/ocr/languages/frequentWords';
import { languageOfText } from '../../../../core/ocr/languages/languageOfText';
import { ocrDocumentLanguage } from '../../../../core/ocr/languages/ocrLanguages';
import { prepare } from '../../../../core/search/prepare';
import { languageOfTags } from '../../../../core/structure/languageOfTags';
import { objectsOf } from '../../../pdf/opening/objectsOf';
import { textOf } from '../../../pdf/reading/search';
import { documentState, sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';

/**
 * Used for the key as well as for the reading: if the two differed, a change on a page that was
 * read could go unnoticed.
 */
const PAGES_READ = 3;

/** The language of what was asked for last: each word that is typed asks again. */
let known: { key: string; language: Promise<string | undefined> } | undefined;

/** The document's language, such as "fr". */
export function documentLanguage(app: AppWindow): Promise<string | undefined> {
  const { pages, extras } = app.get(documentState);
  const first = pages.slice(0, PAGES_READ).map(({ sourceId, pageIndex }) => `${sourceId} ${pageIndex}`);
  const key = [extras.info.language, ...first].join();
  // The promise is kept, not its result, so that calls made during the reading share it. Another
  // declared language or other first pages make a new key and replace the slot.
  if (known?.key !== key) known = { key, language: readLanguage(app) };
  return known.language;
}

/** By the words of its first pages. What files say of it is often that of a program: it counts where the words don't tell. */
async function readLanguage(app: AppWindow): Promise<string | undefined> {
  const { pages, extras } = app.get(documentState);
  const sources = pages.slice(0, PAGES_READ).map(({ sourceId, pageIndex }) => ({
    source: app.get(sourceLookup)(sourceId),
    pageIndex,
  }));
  // A page that can't be read counts as empty text, so one failure doesn't reject the whole
  // answer.
  const texts = await Promise.all(
    sources.map(async ({ source, pageIndex }) =>
      source
        ? textOf(source.pdf, pageIndex).then(
            items => prepare(items).display,
            () => '',
          )
        : '',
    ),
  );
  const text = texts.join('\n');
  const found = languageOfText(text);
  if (found) return primary(ocrDocumentLanguage(found));
  // The default object covers a document without pages, where there is no first source to take
  // apart.
  const [{ source } = {}] = sources;
  const told =
    extras.info.language ||
    (source &&
      (await objectsOf(source.pdf).then(
        ({ catalog }) => languageOfTags(catalog),
        () => undefined,
      )));
  const perhaps = detectLatinLanguages(text, [...frequentWords.keys()]).map(code => primary(ocrDocumentLanguage(code)));
  // With "fr" and "it" as candidates, a declared "fr-CA" gives "fr", but a declared "en-US" gives
  // undefined. Without candidates the declaration is taken as it is.
  return told && (!perhaps.length || perhaps.includes(primary(told))) ? primary(told) : undefined;
}

const primary = (language: string) => language.split(/[-_]/, 1)[0]?.toLowerCase();
