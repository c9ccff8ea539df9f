import { usesFrench } from '../../../core/ocr/languages/ocrLanguages';
import type { OcrChoice } from '../../../core/ocr/ocrChoice';
import type { PageReading } from '../../../core/ocr/pageReading';
import { formsToCheck, markUnknownWords } from '../../../core/ocr/words/unknownWords';

type Readings = ReadonlyMap<string, PageReading>;

/** Of pages that were read in French: what its dictionary doesn't know is often a misreading. */
export async function doubtUnknownWords(readings: Readings, choice: OcrChoice): Promise<Readings> {
  const isFrench = ({ language }: PageReading) => usesFrench(language ?? choice.language);
  const forms = [...readings.values()].filter(isFrench).flatMap(({ words }) => formsToCheck(words));
  if (choice.dictionary === false || !usesFrench(choice.language) || !forms.length) return readings;
  try {
    const { loadFrenchSpeller } = await import('../../state/spelling/speller');
    const unknown = await (await loadFrenchSpeller()).misspelled([...new Set(forms)]);
    return new Map(
      Array.from(readings, ([id, reading]) => {
        const words = isFrench(reading) ? markUnknownWords(reading.words, unknown) : reading.words;
        return [id, { ...reading, words }];
      }),
    );
  } catch (error) {
    // The text is there, and no less sure than without a dictionary.
    console.error(error);
    return readings;
  }
}
