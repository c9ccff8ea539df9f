// Does to each file what « Tout corriger » does, describes its pictures, and tells what still keeps it from declaring PDF/UA.
//   npm run measure -- accessibility FILE_OR_FOLDER… [--as-is] [--files] [--keep FOLDER]
import { readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { checkAccessibility } from '../../src/core/checker/checkAccessibility';
import { openPdf } from '../../src/core/pdf/openPdf';
import { listFigures } from '../../src/core/structure/readStructure';
import { setFontSource } from '../../src/core/systemFonts/systemFonts';
import { fontFolders } from '../../src/main/systemFonts/fontFolders';
import { createFontInventory } from '../../src/main/systemFonts/inventory';
import { openDocument } from '../../test/openDocument';
import { eachAlone } from './eachAlone';
import { pdfFiles, plugTextSources } from './files';

/**
 * Goes as JSON from the process that checks one file to the one that reports. With a failure, the
 * page count and the time are absent and `fails` is empty.
 */
interface Result {
  name: string;
  pages?: number;
  checkMs?: number;
  failure?: string;
  /** By the check that fails. */
  fails: Record<string, string>;
}

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    'as-is': { type: 'boolean', default: false },
    files: { type: 'boolean', default: false },
    keep: { type: 'string' },
    one: { type: 'string' },
  },
});

// The script has two roles. With --one it checks a single file and writes nothing but its Result
// to standard output; otherwise it gives the files to eachAlone, naming itself as the script to
// run, and reports on what comes back.
if (options.one) {
  plugTextSources();
  const fonts = createFontInventory(fontFolders());
  setFontSource(fonts.readInstalledFont, fonts.readFontsFor);
  process.stdout.write(JSON.stringify(await check(options.one)));
} else {
  const results = await eachAlone<Result>(pdfFiles(positionals), {
    script: import.meta.filename,
    flags: [...(options['as-is'] ? ['--as-is'] : []), ...(options.keep ? ['--keep', options.keep] : [])],
    timeLimitMs: 200_000,
    failed: (file, error) => ({ name: basename(file), failure: String(error), fails: {} }),
  });
  report(results);
}

async function check(path: string): Promise<Result> {
  const name = basename(path);
  const document = await openDocument([readFileSync(path)]);
  // A language that the document declares is kept, and French is set only where there is none.
  const { language = 'fr-FR', ...info } = document.extras.info;
  const fixed = {
    tagging: true,
    tagLayout: true,
    pdfua: true,
    embedFonts: true,
    info: { ...info, language, displayTitle: true },
  } as const;
  // With --as-is, PDF/UA is asked for but none of the repairs, which shows what the file lacks by
  // itself.
  const changes = options['as-is'] ? { pdfua: true } : fixed;
  const title = { title: name.replace(/\.pdf$/i, '') };
  const security = { security: null };
  let pages = document.pages;
  if (!options['as-is']) {
    // This first build serves only to find the pictures: they are listed from the structure of the
    // tagged result. The second build, below, starts again from the same document with their
    // descriptions.
    const { bytes } = await document.build(pages, { ...changes, ...security }, title);
    const figures = listFigures(await openPdf(bytes));
    pages = pages.map((page, index) => {
      const own = figures.filter(figure => figure.page === index);
      if (!own.length) return page;
      // Texts are looked up by the number of the figure, so the list must reach the highest one:
      // figures 0 and 3 on a page need four entries.
      const altTexts: string[] = Array(Math.max(...own.map(({ number }) => number)) + 1).fill('Une image');
      return { ...page, altTexts };
    });
  }
  const { bytes } = await document.build(pages, { ...changes, ...security }, title);
  if (options.keep) writeFileSync(join(options.keep, name), bytes);
  const doc = await openPdf(bytes);
  // The clock starts after the file was opened, so only the checks are timed.
  const start = performance.now();
  const results = checkAccessibility(doc);
  return {
    name,
    pages: pages.length,
    checkMs: Math.round(performance.now() - start),
    fails: Object.fromEntries(results.flatMap(({ id, status, detail }) => (status === 'fail' ? [[id, detail]] : []))),
  };
}

function report(results: readonly Result[]) {
  const counts: Record<string, number> = {};
  for (const { name, failure, fails, pages, checkMs } of results) {
    const keys = failure ? ['(not built)'] : Object.keys(fails);
    // A file counts once under each check that it fails, so the counts can add up to more than the
    // files: one file failing two checks and one failing none give three.
    for (const key of keys.length ? keys : ['(may declare)']) counts[key] = (counts[key] ?? 0) + 1;
    if (options.files) console.log([name, pages, checkMs, failure?.slice(0, 200) ?? JSON.stringify(fails)].join('\t'));
  }
  console.table(counts);
}
