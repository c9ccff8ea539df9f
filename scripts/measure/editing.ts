// Whether a page still looks as its author would have left it, once its text has been changed in the advanced editor.
//   npm run measure -- editing [--verbose] [--keep FOLDER] [--only NAME]… FOLDER_OR_FILE…
// A folder can hold documents of a word processor, as `editing/documents` does, or pairs made of them: NAME/before.pdf,
// NAME/edits.json with the changes to it, and NAME/1.pdf, NAME/2.pdf… as each leaves it. The changes are made here with real
// keys, and the words are compared. Any other file gets a sentence in the middle of a page: there no words may be lost, lie
// on each other or leave their page that didn't before.
import {
  chmodSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { addSentence, SENTENCE } from './editing/addSentence';
import { compareWords, harmDone } from './editing/compareWords';
import { type Edit, makeChange } from './editing/makeChange';
import { makePairs } from './editing/makePairs';
import { pdfFiles } from './files';
import { popplerPages } from './popplerWords';
import { buildProgram, type OpenedProgram, openInProgram } from './speed/program';

const AT_ONCE = 4;
const PATIENCE_MS = 60_000;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    verbose: { type: 'boolean', short: 'v', default: false },
    /** Gets the changed files. */
    keep: { type: 'string' },
    only: { type: 'string', multiple: true, default: [] },
  },
});

interface Trial {
  name: string;
  file: string;
  change(page: Page, file: string): Promise<unknown>;
  judge(result: string): string[];
}

const isPairs = (folder: string) => existsSync(join(folder, 'before.pdf'));

function pairsIn(folder: string): Trial[] {
  const file = join(folder, 'before.pdf');
  const edits: Edit[] = JSON.parse(readFileSync(join(folder, 'edits.json'), 'utf8'));
  return edits.map((edit, at) => {
    const wanted = join(folder, `${at + 1}.pdf`);
    return {
      name: `${basename(folder)} ${at + 1}`,
      file,
      change: page => makeChange(page, edit, file, wanted),
      judge: result => compareWords(result, wanted, { isLong: values.verbose }),
    };
  });
}

const sentenceIn = (file: string): Trial => ({
  name: basename(file),
  file,
  change: addSentence,
  judge(result) {
    const [before, now] = [popplerPages(file, ''), popplerPages(result, '')];
    return before && now ? harmDone(before, now, SENTENCE) : ["pdftotext can't read it"];
  },
});

function trialsIn(path: string): Trial[] {
  if (!statSync(path).isDirectory()) return [sentenceIn(path)];
  if (existsSync(join(path, 'sources'))) {
    const pairs = makePairs(path);
    process.on('exit', () => rmSync(pairs, { recursive: true, force: true }));
    return trialsIn(pairs);
  }
  const folders = [path, ...readdirSync(path).map(name => join(path, name))].filter(isPairs);
  return folders.length ? folders.flatMap(pairsIn) : pdfFiles([path]).map(sentenceIn);
}

/** In a copy of the file, and in a program of its own. */
async function run({ name, file, change, judge }: Trial) {
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const copy = join(folder, basename(file));
  copyFileSync(file, copy);
  chmodSync(copy, 0o600);
  const keptAs = (ending: string) => join(values.keep ?? folder, `${name.replace(/\.pdf$/i, '')}${ending}`);
  if (values.keep) mkdirSync(values.keep, { recursive: true });
  let program: OpenedProgram | undefined;
  try {
    program = await openInProgram(copy, 500);
    const { page } = program;
    page.setDefaultTimeout(PATIENCE_MS);
    await page.addLocatorHandler(page.getByRole('button', { name: 'Laisser tel quel' }), button => button.click());
    await page.getByRole('button', { name: 'Rendre éditable' }).first().click();
    await page.getByRole('button', { name: 'Convertir' }).click();
    await page.locator('.advanced-editor .advanced-paragraphs').first().waitFor();
    await change(page, file);
    await page.keyboard.press('Control+s');
    await page
      .locator('.status-bar')
      .getByText(/^Enregistré/)
      .waitFor();
    if (values.keep) copyFileSync(copy, keptAs('.pdf'));
    return judge(copy);
  } catch (error) {
    if (values.keep) await program?.page.screenshot({ path: keptAs('.png') }).catch(() => {});
    return [`failed: ${String(error).split('\n')[0]}`];
  } finally {
    await program?.stop();
    rmSync(folder, { recursive: true, force: true });
  }
}

buildProgram();
const trials = positionals
  .flatMap(path => trialsIn(resolve(path)))
  .filter(({ name }) => !values.only.length || values.only.some(only => name.startsWith(only)));
await Promise.all(
  Array.from({ length: AT_ONCE }, async () => {
    for (let trial = trials.shift(); trial; trial = trials.shift()) {
      const [first = 'as it should be', ...more] = await run(trial);
      console.log([`${trial.name}: ${first}`, ...more].join('\n    '));
    }
  }),
);
