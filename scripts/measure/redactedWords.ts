// Looks for words on the pages of files as a search does, and compares the letters that their redaction would take with
// those that were meant.
//   npm run measure -- redactedWords FILE_OR_FOLDER… [--all]
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { parseArgs } from 'node:util';
import { isGarbled } from '../../src/core/ocr/words/isGarbled';
import { openPdf } from '../../src/core/pdf/openPdf';
import { findInPage } from '../../src/core/search/findInPage';
import type { PageTextItem } from '../../src/core/search/prepare';
import { zonesOfHits } from '../../src/core/search/zonesOfHits';
import { salvagePageText } from '../../src/core/text/readPageText';
import { glyphsUnder } from '../../src/core/text/rewriting/glyphsUnder';
import { eachAlone } from './eachAlone';
import { pdfFiles, plugTextSources } from './files';
import { ENGINE_DATA, loadEngine } from './loadEngine';

const MOST_PAGES = 10;
const WORDS_OF_A_PAGE = 25;
/** Stands for a letter whose font doesn't tell what it is. */
const UNKNOWN = '\ufffd';

interface Result {
  name: string;
  /** Why there is none. */
  failure?: string;
  /**
   * Only those that were compared; the unsure ones are counted apart.
   */
  words: number;
  /** On pages of which a redaction makes a picture. */
  unsure: number;
  /** Some of their letters stay. */
  missed: string[];
  /** Other letters go with them. */
  wide: string[];
}

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: { all: { type: 'boolean' }, one: { type: 'string' } },
});

// With --one, a process measures a single file and writes nothing but its result, as JSON.
if (options.one) process.stdout.write(JSON.stringify(await measure(options.one)));
else {
  // Zeros and empty lists let the report add up a file that failed like the others.
  const failed = (file: string, error: unknown): Result => ({
    name: basename(file),
    failure: String(error).slice(0, 200),
    words: 0,
    unsure: 0,
    missed: [],
    wide: [],
  });
  report(await eachAlone(pdfFiles(positionals), { script: import.meta.filename, timeLimitMs: 30_000, failed }));
}

/**
 * Brings two readings of a word to one form. NFKD takes ligatures and accented letters apart, then
 * marks, invisible format characters and blanks go, and sorting makes the order of the letters
 * irrelevant: “ﬁn” and “nif” both become “fin”.
 */
function plain(text: string) {
  const letters = text.normalize('NFKD').replace(/[\p{M}\p{Cf}\s]/gu, '');
  return Array.from(letters).sort().join('');
}

/**
 * Two readers work on the same page: the words are found in the text that the engine gives, while
 * the zones and the glyphs under them come from the text that salvagePageText gives. A word is
 * right when both yield the same letters.
 */
async function measure(file: string): Promise<Result> {
  plugTextSources();
  const result: Result = { name: basename(file), words: 0, unsure: 0, missed: [], wide: [] };
  const data = readFileSync(file);
  const own = await openPdf(data);
  const engine = await loadEngine();
  const pdf = await engine.getDocument({ data: new Uint8Array(data), verbosity: 0, ...ENGINE_DATA }).promise;
  for (const [index, page] of own.getPages().slice(0, MOST_PAGES).entries()) {
    const content = await (await pdf.getPage(index + 1)).getTextContent();
    const items = content.items.filter(item => 'str' in item && !isGarbled(item.str)) as PageTextItem[];
    const words = new Set(items.flatMap(({ str }) => str.match(/[\p{L}\d]{2,}/gu) ?? []));
    // Spreads the sample over the page. With 80 words the step is 3 and 27 are asked; with fewer
    // than 50 it is 1 and all are.
    const step = Math.max(1, Math.floor(words.size / WORDS_OF_A_PAGE));
    const asked = Array.from(words).filter((_, rank) => rank % step === 0);
    const hits = asked.flatMap(word =>
      findInPage(items, word, { caseSensitive: true, ignoreAccents: false }).slice(0, 3),
    );
    const text = salvagePageText(page);
    // The loop below finds the zones of a hit by its rank, so a hit without places must still hand
    // in an empty list instead of being left out.
    const zones = zonesOfHits(
      text,
      hits.map(({ places = [] }) => places),
    ).map(({ zones, onPicture }) => [...zones, ...onPicture]);
    for (const [rank, { excerpt }] of hits.entries()) {
      const taken = Array.from(glyphsUnder(text, zones[rank] ?? []), ({ glyph }) => glyph.text || UNKNOWN).join('');
      const [wanted, found] = [plain(excerpt.match), plain(taken)];
      // Doubts are those of the whole page, so none of its hits is judged.
      if (text.doubts.size) {
        result.unsure++;
        continue;
      }
      result.words++;
      if (wanted === found) continue;
      // A letter that was taken can answer for one wanted letter only, so it is struck off once
      // used. Sorting has put the unknown ones last, and they are spent only when no equal letter
      // is left. Of “aet” against “at”, the “e” finds nothing and stays.
      const left = Array.from(found);
      const stays = Array.from(wanted).some(letter => {
        const at = left.findIndex(taken => taken === letter || taken === UNKNOWN);
        if (at >= 0) left.splice(at, 1);
        return at < 0;
      });
      const said = `p. ${index + 1} “${excerpt.match}” takes “${taken}” ${JSON.stringify(zones[rank]?.[0]?.map(Math.round))}`;
      // Two readers may tell a letter differently.
      const isMissed = stays && found.length < wanted.length;
      // “aet” against “at” is missed, since a letter is lacking. “aet” against “aot” has as many
      // letters as wanted and goes to the wide ones, as does a word that is taken whole along with
      // others.
      (isMissed ? result.missed : result.wide).push(said);
    }
  }
  return result;
}

/**
 * Missed words are printed in any case, wide ones and failures only with --all; the last line
 * counts them all the same.
 */
function report(results: Result[]) {
  const sum = (count: (result: Result) => number) => results.reduce((total, result) => total + count(result), 0);
  for (const { name, failure, missed, wide } of results) {
    if (failure && options.all) console.log(`${name}: ${failure}`);
    for (const word of missed) console.log(`${name}: MISSED ${word}`);
    if (options.all) for (const word of wide) console.log(`${name}: wide ${word}`);
  }
  console.log(
    `${results.length} files, ${results.filter(({ failure }) => failure).length} not read; ${sum(({ words }) => words)} words, ` +
      `${sum(({ missed }) => missed.length)} not wholly taken, ${sum(({ wide }) => wide.length)} with other letters; ${sum(({ unsure }) => unsure)} on pages that would become pictures`,
  );
}
