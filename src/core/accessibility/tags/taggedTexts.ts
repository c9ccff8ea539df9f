import type { PageText } from '../../text/pageText';

/** What each piece of tagged content of a page shows, by its number. */
export function taggedTexts({ allRuns }: Pick<PageText, 'allRuns'>): Map<number, string> {
  const texts = new Map<number, string>();
  for (const { mcid, cells } of allRuns)
    if (mcid !== undefined)
      texts.set(
        mcid,
        cells.reduce((text, cell) => text + cell.text, texts.get(mcid) ?? ''),
      );
  return texts;
}
