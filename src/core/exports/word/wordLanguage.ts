import { languageOfText } from '../../ocr/languages/languageOfText';
import { ocrDocumentLanguage } from '../../ocr/languages/ocrLanguages';
import type { DocxPage } from '../pages/exportPage';
import { textLines } from '../pages/textLines';

const PAGES_READ = 3;

/**
 * The language in which Word checks the spelling, such as "de-DE". What a file says of it is `told`: often that of a program,
 * which counts where the words of the first pages don't tell another one. Many programs say English of any document: there,
 * the words have to tell it.
 */
export function wordLanguage(pages: readonly DocxPage[], told: string | undefined): string | undefined {
  const text = pages.slice(0, PAGES_READ).flatMap(({ lines }) => textLines(lines).map(({ text }) => text));
  const read = languageOfText(text.join('\n'));
  const [own, found] = [localeOf(told), localeOf(read && ocrDocumentLanguage(read))];
  const isOwn = found ? found.language === own?.language : own?.language !== 'en';
  const locale = isOwn ? own : found;
  return locale && `${locale.language}-${locale.region}`;
}

/** With its usual region. */
function localeOf(language: string | undefined): Intl.Locale | undefined {
  try {
    const locale = language ? new Intl.Locale(language.trim().replaceAll('_', '-')).maximize() : undefined;
    // Not "Portuguese".
    return locale?.region && locale.language.length < 4 ? locale : undefined;
  } catch {
    return undefined;
  }
}
