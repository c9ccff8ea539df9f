// Makes copies for the archive, checks them as they are written, and compares that with what their reports say.
// With "beside", poppler reads and draws each copy and its original too.
//   npm run measure -- archiveCopies [--level 2b] [--beside] [--keep FOLDER] [--files] [--password NAME.pdf=PASSWORD]… FILE_OR_FOLDER…
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import type { PdfALevel } from '../../src/core/metadata/standard';
import { openPdf } from '../../src/core/pdf/openPdf';
import type { Pictures } from '../../src/core/redaction/pictures';
import { findBroken } from '../../src/core/standards/findBroken';
import { inspect } from '../../src/core/standards/inspection/inspection';
import { setFontSource } from '../../src/core/systemFonts/systemFonts';
import { fontFolders } from '../../src/main/systemFonts/fontFolders';
import { createFontInventory } from '../../src/main/systemFonts/inventory';
import { openDocument } from '../../test/openDocument';
import { besideOriginal } from './besideOriginal';
import { differHere } from './differHere';
import { eachAlone } from './eachAlone';
import { pdfFiles, plugTextSources } from './files';

const TIME_LIMIT_MS = 240_000;

/**
 * Rejects when called rather than when the script loads, so only copies that need a browser's
 * pictures are affected.
 */
const noBrowser = () => Promise.reject(new Error('only a browser does that'));
const PICTURES: Pictures = {
  page: noBrowser,
  unpack: noBrowser,
  differ: differHere,
};

/**
 * Holds either `refused` or the results of a copy that was made. It passes between processes as
 * JSON, so it can hold only plain values.
 */
interface Copy {
  name: string;
  refused?: string;
  pages?: number;
  buildMs?: number;
  copyMs?: number;
  checkMs?: number;
  /** What the written file breaks, with the clauses. */
  found?: string[];
  /** What the report names as left to be done. */
  told?: string[];
  /** What other programs read or draw otherwise than in the original. */
  differs?: string[];
}

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    level: { type: 'string', default: '2b' },
    keep: { type: 'string', default: '' },
    beside: { type: 'boolean', default: false },
    files: { type: 'boolean' },
    password: { type: 'string', multiple: true },
    one: { type: 'string' },
  },
});
const level = values.level as PdfALevel;
// With --one, the first positional argument isn't a file but the password of the file.
if (values.one) process.stdout.write(JSON.stringify(await copyOf(values.one, positionals[0])));
else {
  if (values.keep) mkdirSync(values.keep, { recursive: true });
  report(
    await eachAlone<Copy>(pdfFiles(positionals), {
      script: import.meta.filename,
      flags: ['--level', level, '--keep', values.keep, ...(values.beside ? ['--beside'] : [])],
      passwords: values.password,
      timeLimitMs: TIME_LIMIT_MS,
      // A file that crashes or runs out of time becomes a refused one, so it still counts in the
      // report and the others go on.
      failed: (file, error) => ({ name: basename(file), refused: String(error).slice(0, 300) }),
    }),
  );
}

/**
 * Builds one file twice, plainly and as an archive copy, then reads the copy again and checks it.
 * An error at any of these steps makes the file a refused one.
 */
async function copyOf(file: string, password = ''): Promise<Copy> {
  const name = basename(file);
  plugTextSources();
  const fonts = createFontInventory(fontFolders());
  // Fonts are listed before the clock starts, so that looking for them doesn't weigh on the first
  // build.
  await fonts.listFonts();
  setFontSource(fonts.readInstalledFont, fonts.readFontsFor);
  try {
    const { build, pages } = await openDocument([readFileSync(file)], password);
    const start = performance.now();
    // The result is dropped: this plain build only gives a time to set beside that of the copy,
    // which is built next from the same open document.
    await build();
    const built = performance.now();
    const { bytes, pdfa } = await build(undefined, {}, { pdfa: { level }, pictures: PICTURES });
    const copied = performance.now();
    if (values.keep) writeFileSync(join(values.keep, name), bytes);
    // The copy may reach another level than the one asked for. It is checked against the level
    // that it reports, and against the one asked for if it reports none.
    const reached = pdfa?.level ?? level;
    const found = findBroken(inspect(await openPdf(bytes), { file: bytes }), `A-${reached}`);
    const checked = performance.now();
    // Without a report, nothing counts as told, so whatever is found broken then shows up as not
    // told.
    const { nonEmbeddedFonts = [], unicodeMissing = [], annotationsWithoutAppearance, jpxImages } = pdfa ?? {};
    // Doubtful findings are left out of `found`, so they can't make a copy count as broken.
    return {
      name,
      pages: pages.length,
      buildMs: built - start,
      copyMs: copied - built,
      checkMs: checked - copied,
      ...(values.beside && { differs: differencesOf(file, bytes, password) }),
      found: found.filter(({ isDoubtful }) => !isDoubtful).map(({ clause, text }) => `${clause} ${text}`),
      told: [
        ...nonEmbeddedFonts,
        ...unicodeMissing,
        ...(annotationsWithoutAppearance ? ['comments without appearance'] : []),
        ...(jpxImages ? ['JPEG 2000'] : []),
        ...(pdfa?.remaining ?? []),
      ],
    };
  } catch (error) {
    // The first lines of the stack tell where it failed, joined into one line because the report
    // prints one per file.
    return { name, refused: (error as Error).stack?.split('\n').slice(0, 4).join(' ') ?? String(error) };
  }
}

/**
 * The comparison needs the copy as a file, so the bytes go into a folder of their own, which is
 * removed even if the comparison throws.
 */
function differencesOf(file: string, bytes: Uint8Array, password: string) {
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const copy = join(folder, 'copy.pdf');
  writeFileSync(copy, bytes);
  try {
    return besideOriginal(file, copy, password);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

function report(copies: readonly Copy[]) {
  const made = copies.filter(copy => !copy.refused);
  // A copy without a list is neither good nor silent: an absent `found` isn't the same as an empty
  // one.
  const isGood = ({ found }: Copy) => found?.length === 0;
  const isSilent = ({ told }: Copy) => told?.length === 0;
  const clauses = new Map<string, number>();
  for (const line of made.flatMap(({ found = [] }) => found)) clauses.set(line, (clauses.get(line) ?? 0) + 1);
  const sum = (key: 'buildMs' | 'copyMs' | 'checkMs') =>
    Math.round(made.reduce((total, copy) => total + (copy[key] ?? 0), 0));

  if (values.files) {
    for (const copy of copies) console.log(JSON.stringify(copy));
  }
  for (const { name, refused } of copies) if (refused) console.log(`${name}: ${refused}`);
  // The case this measure looks for first: the written file breaks a rule, and its report gave the
  // user no hint of it.
  for (const copy of made) if (!isGood(copy) && isSilent(copy)) console.log(`${copy.name}: broken, and not told`);
  // Only the first three differences are shown. "Some told" means that the report names something,
  // not that it names these very differences.
  for (const { name, differs = [], told = [] } of made) {
    if (differs.length > 0)
      console.log(`${name}: ${differs.slice(0, 3).join('; ')}${told.length ? ' (some told)' : ''}`);
  }
  // Lines are cut only for the table. They were counted whole, so two clauses that begin alike
  // keep separate rows.
  const shorter = (line: string) => (line.length > 100 ? `${line.slice(0, 100)}…` : line);
  console.table(
    [...clauses]
      .sort(([, a], [, b]) => b - a)
      .slice(0, 40)
      .map(([line, files]) => [shorter(line), files]),
  );
  // Good, broken and told, and broken and not told add up to the copies made: of 10 files with 1
  // refused and 6 good, the two broken counts share 3. The counts of differing copies cut across
  // these, since a good copy can differ too.
  console.log({
    level,
    files: copies.length,
    refused: copies.length - made.length,
    good: made.filter(isGood).length,
    'broken and told': made.filter(copy => !isGood(copy) && !isSilent(copy)).length,
    'broken and not told': made.filter(copy => !isGood(copy) && isSilent(copy)).length,
    ...(values.beside && {
      'differ and told': made.filter(copy => copy.differs?.length && !isSilent(copy)).length,
      'differ and not told': made.filter(copy => copy.differs?.length && isSilent(copy)).length,
    }),
    'builds, ms': sum('buildMs'),
    'copies, ms': sum('copyMs'),
    'checks, ms': sum('checkMs'),
  });
}
