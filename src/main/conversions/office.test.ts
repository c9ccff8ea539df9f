import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { zipSync } from 'fflate';
import { beforeEach, expect, onTestFinished, vi } from 'vitest';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import type { OfficeConversionOptions } from '../../bridge/officeOptions';
import { writeCfb } from '../../core/compoundFiles/writeCfb';
import { createRegistry } from '../saving/registry';
import type { RunTool } from '../tools/runTool';
import { removeInterruptedConversions } from './conversionFolders';
import { convertOffice, detectOffice } from './convertOffice';
import { convertToLegacy } from './convertToLegacy';
import { postscriptToPdf } from './postscriptToPdf';

vi.mock('./usualPlaces', () => ({ USUAL_PLACES: { soffice: [], gs: [] } }));

const test = testWith.scripts;

/**
 * Writes each result, with what it was made from. A document can be lost, end the program when it isn't alone, or hold it
 * up together with another program.
 */
const OFFICE = `
const [fs, path, { spawn }] = [require('node:fs'), require('node:path'), require('node:child_process')];
const args = process.argv.slice(2);
const after = name => args[args.indexOf(name) + 1];
const inputs = args.slice(args.indexOf('--outdir') + 2);
const profile = decodeURIComponent(args[0].replace('-env:UserInstallation=file://', ''));
const settings = fs.readFileSync(profile + '/user/registrymodifications.xcu', 'utf8');
const tell = more => fs.appendFileSync(process.env.RUNS, JSON.stringify({
  target: after('--convert-to'), readAs: args.find(arg => arg.startsWith('--infilter='))?.slice(11),
  inputs: inputs.map(input => path.basename(input)), profile, settings, ...more }) + '\\n');
let held = false;
for (const input of inputs) {
  const text = fs.readFileSync(input, 'utf8');
  if (text.includes('LOST')) continue;
  if (text.includes('ALONE') && inputs.length > 1) break;
  if (text.includes('HANGS')) {
    tell({ other: spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { stdio: 'inherit' }).pid });
    setInterval(() => {}, 1000);
    held = true;
    break;
  }
  const name = path.parse(input).name + '.' + after('--convert-to').split(':')[0];
  fs.mkdirSync(after('--outdir'), { recursive: true });
  fs.writeFileSync(path.join(after('--outdir'), name), text + '%%EOF');
}
if (!held) tell();
`;

interface OfficeRun {
  target: string;
  readAs?: string;
  inputs: string[];
  profile: string;
  settings: string;
  other?: number;
}

const profile = temporaryProfile();
let [programs, log] = ['', ''];
let runTool = vi.fn<RunTool>();
/** The last line may still be on its way. */
const runs = (): OfficeRun[] =>
  existsSync(log)
    ? readFileSync(log, 'utf8')
        .split('\n')
        .slice(0, -1)
        .map(line => JSON.parse(line))
    : [];

beforeEach(() => {
  programs = temporaryFolder();
  const temporary = join(programs, 'tmp');
  mkdirSync(temporary);
  log = join(programs, 'runs');
  vi.stubEnv('PATH', programs);
  vi.stubEnv('TMPDIR', temporary);
  vi.stubEnv('RUNS', log);
  runTool = vi.fn<RunTool>();
  onTestFinished(() => {
    vi.unstubAllEnvs();
    vi.useRealTimers();
  });
});
const install = (name: string, script: string) =>
  writeFileSync(join(programs, name), `#!${process.execPath}\n${script}`, { mode: 0o755 });
/** What conversions have left. */
const left = () =>
  readdirSync(tmpdir(), { recursive: true }).filter(path => !/^Ostrel PDF(\/postscript)?$/.test(`${path}`));

const OPTIONS: OfficeConversionOptions = { comments: false, properties: false, bookmarks: 'headings' };
const file = (name: string, content: string | Uint8Array = name) => ({ name, bytes: Buffer.from(content) });
const run = (signal = new AbortController().signal) => ({ runTool, signal });
const convert = (files: ReturnType<typeof file>[], signal?: AbortSignal) => convertOffice(files, OPTIONS, run(signal));
type Converted = Awaited<ReturnType<typeof convert>>[number];
const textOf = (one: Converted | undefined) => (one && 'bytes' in one ? Buffer.from(one.bytes).toString() : one?.error);

test('documents of a kind share a run, and each run has a profile that runs no macros and reaches no network', async () => {
  install('soffice', OFFICE);
  const names = ['Été.DOCX', 'budget.2024.xlsx', 'été.odt', 'plan.pptx', 'nul.doc'];
  const results = await convert(names.map(name => file(name)));
  expect(results.map(one => [one.name, textOf(one)])).toEqual([
    ['Été.pdf', 'Été.DOCX%%EOF'],
    ['budget.2024.pdf', 'budget.2024.xlsx%%EOF'],
    ['été.pdf', 'été.odt%%EOF'],
    ['plan.pdf', 'plan.pptx%%EOF'],
    ['nul.pdf', 'nul.doc%%EOF'],
  ]);
  expect(runs().map(({ inputs }) => inputs)).toHaveLength(3);
  // Pages can show the name of their file.
  expect(runs()).toContainEqual(expect.objectContaining({ inputs: ['Été.docx', 'été (2).odt', '_nul.doc'] }));
  expect(new Set(runs().map(({ profile }) => profile)).size).toBe(3);
  for (const { settings } of runs())
    for (const [name, value] of [
      ['DisableMacrosExecution', 'true'],
      ['ooInetHTTPProxyPort', '9'],
    ])
      expect(settings).toContain(`"${name}" oor:op="fuse"><value>${value}<`);
  expect(left()).toEqual([]);
});

test('a document that ends the program in company is tried alone, and those after it once more', async () => {
  install('soffice', OFFICE);
  const results = await convert([file('a.docx'), file('b.docx', 'ALONE'), file('c.docx')]);
  expect(results.map(textOf)).toEqual(['a.docx%%EOF', 'ALONE%%EOF', 'c.docx%%EOF']);
  expect(runs().map(({ inputs, target }) => [inputs.join(), target.length > 3])).toEqual([
    ['a.docx,b.docx,c.docx', true],
    ['b.docx', false],
    ['c.docx', true],
  ]);
});

const locked = writeCfb(new Map([['EncryptedPackage', new TextEncoder().encode('LOST')]]));

test.each([
  ['plan.docx', 'LOST', "La conversion de « plan.docx » n'a pas produit de PDF."],
  ['secret.docx', locked, '« secret.docx » est protégé par un mot de passe'],
  [
    'grand.docx',
    Buffer.concat(Array(300).fill(gzipSync(Buffer.alloc(2 ** 20)))),
    '« grand.docx » contient trop de données',
  ],
  ['vide.docx', Buffer.concat([Buffer.alloc(10), Buffer.from('LOST')]), "« vide.docx » n'a pas"],
  ['notes.pages', '', 'Format non pris en charge : .pages'],
  ['notes', '', 'Format non pris en charge : notes'],
])('%s keeps no other back, and the sentence names it', async (name, content, sentence) => {
  install('soffice', OFFICE);
  const results = await convert([file('a.docx'), file(name, content), file('c.docx')]);
  expect(results.map(textOf)).toEqual(['a.docx%%EOF', expect.stringContaining(sentence), 'c.docx%%EOF']);
  expect(left()).toEqual([]);
});

const isRunning = (pid = 0) =>
  existsSync(`/proc/${pid}`) && !/^\d+ \(.*\) Z/.test(readFileSync(`/proc/${pid}/stat`, 'utf8'));
const hasEnded = async (pid = 0) => vi.waitUntil(() => !isRunning(pid));

test('a program that hangs ends with all that it has started, and so does one whose page is gone', async () => {
  install('soffice', OFFICE);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  let results: Converted[] | undefined;
  void convert([file('a.docx'), file('b.docx', 'HANGS'), file('c.docx')]).then(all => {
    results = all;
  });
  const held = await vi.waitUntil(() => runs()[0]);
  await vi.waitUntil(async () => {
    if (isRunning(held.other)) await vi.advanceTimersByTimeAsync(180_000);
    return results;
  });
  vi.useRealTimers();
  expect(results?.map(textOf)).toEqual([
    'a.docx%%EOF',
    'La conversion de « b.docx » ne finissait pas : elle a été arrêtée.',
    'c.docx%%EOF',
  ]);

  const page = new AbortController();
  const gone = expect(convert([file('c.docx', 'HANGS')], page.signal)).rejects.toThrow();
  const { other } = await vi.waitUntil(() => runs().find(({ inputs }) => inputs[0] === 'c.docx'));
  page.abort();
  await gone;
  await hasEnded(other);
  expect(left()).toEqual([]);
});

test('the user reads which part of LibreOffice is missing', async () => {
  install('soffice', OFFICE);
  install('libswlo.so', '');
  const results = await convert([file('a.pptx', 'LOST'), file('a.docx', 'LOST')]);
  expect(results.map(textOf)).toEqual([
    expect.stringContaining('« a.pptx » demande LibreOffice Impress'),
    expect.stringContaining("n'a pas produit de PDF"),
  ]);
});

test('tables and texts keep every character', async () => {
  install('soffice', OFFICE);
  const latin = Buffer.from('Élise;12,50\nÀ côté;01000\n', 'latin1');
  const results = await convert([
    file('a.csv', latin),
    file('b.csv', 'a,b\n"x;y",2\n'),
    file('c.txt', Buffer.from('Été', 'latin1')),
  ]);
  expect(results.map(textOf)).toEqual(['Élise;12,50\nÀ côté;01000\n%%EOF', 'a,b\n"x;y",2\n%%EOF', '\ufeffÉté%%EOF']);
  const readings = runs().map(({ readAs }) => readAs?.slice(0, 23));
  expect(readings.sort()).toEqual(['CSV:44,34,76,1,1/2/2/2/', 'CSV:59,34,76,1,1/2/2/2/', undefined]);
});

const withTexts = (texts: Record<string, string>) => {
  const relationships = Object.keys(texts).map(
    name => `<Relationship Type="http://x/aFChunk" Target="/word/${name}"/>`,
  );
  const files = {
    'word/document.xml': '<w:document/>',
    'word/_rels/document.xml.rels': `<Relationships>${relationships.join('')}</Relationships>`,
    ...Object.fromEntries(Object.entries(texts).map(([name, text]) => [`word/${name}`, text])),
  };
  return zipSync(Object.fromEntries(Object.entries(files).map(([name, text]) => [name, Buffer.from(text)])));
};

test('texts of other formats that lie in a Word document are made such documents first', async () => {
  install('soffice', OFFICE);
  const texts = { 'a.htm': '<p>Page</p>', 'b.rtf': '{\\rtf1 Rich}', 'c.txt': '<Plain>', 'd.docx': 'PK' };
  const [result] = await convert([file('a.docx', withTexts(texts))]);
  expect(runs().map(({ target, inputs, readAs }) => [target.slice(0, 4), inputs.join(), readAs])).toEqual([
    ['docx', '0.doc', 'HTML (StarWriter)'],
    ['docx', '1.doc,2.txt', undefined],
    ['pdf:', 'a.docx', undefined],
  ]);
  const made = textOf(result);
  for (const text of ['</body></html>', '{\\rtf1 Rich}', '<Plain>']) expect(made).toContain(`${text}%%EOF`);
  const [lost] = await convert([file('a.docx', withTexts({ 'a.htm': '<p>LOST</p>' }))]);
  expect(textOf(lost)).toContain('« a.docx » contient un texte d’un autre format');
  expect(left()).toEqual([]);
});

test('a workbook that the office suite gave up is not taken for a whole one', async () => {
  install('soffice', OFFICE);
  expect(Buffer.from(await convertToLegacy(Buffer.from('all'), 'xls', run())).toString()).toBe('all%%EOF');
  install('soffice', `${OFFICE}process.exitCode = 1;`);
  await expect(convertToLegacy(Buffer.from('half'), 'xls', run())).rejects.toThrow('pas produit de fichier');
  expect(left()).toEqual([]);
});

test('without an office suite or an interpreter the user reads what is missing', async () => {
  expect(await detectOffice()).toBeNull();
  await expect(convert([file('a.docx')])).rejects.toThrow(
    'Ni Microsoft Office ni LibreOffice ne sont installés sur ce poste.',
  );
  await expect(convertToLegacy(new Uint8Array(), 'doc', run())).rejects.toThrow('format 97-2003 impossible');
  await expect(postscriptToPdf('a.ps', new Uint8Array(), run().signal)).rejects.toThrow('NOGS');
});

test.each([
  ['logo.EPS', '-dEPSCrop', 'source.eps'],
  ['page.ps', '-dCompatibilityLevel=1.7', 'source.ps'],
])('the interpreter gets %s in a safe mode', async (name, last, input) => {
  install(
    'gs',
    `const args = process.argv.slice(2);
    const output = args.find(arg => arg.startsWith('-sOutputFile=')).slice(13);
    const text = require('node:fs').readFileSync(args.at(-1), 'utf8');
    if (text === 'bad') process.exit(1);
    if (text === 'endless') {
      require('node:fs').writeFileSync(output, '');
      require('node:fs').truncateSync(output, 3 * 1024 ** 3);
      return void setInterval(() => {}, 1000);
    }
    require('node:fs').writeFileSync(output, JSON.stringify([text, ...args]));`,
  );
  const made = await postscriptToPdf(name, Buffer.from('%!PS'), run().signal);
  const [text, safe, ...args] = JSON.parse(Buffer.from(made).toString());
  expect([text, safe, args.at(-3), basename(args.at(-1))]).toEqual(['%!PS', '-dSAFER', last, input]);
  await expect(postscriptToPdf(name, Buffer.from('bad'), run().signal)).rejects.toThrow('Ghostscript n’a pas pu');
  await expect(postscriptToPdf(name, Buffer.from('endless'), run().signal)).rejects.toThrow('trop de données');
  expect(left()).toEqual([]);
});

test('after an abrupt end, the folders of conversions go, and nothing else', async () => {
  const [conversion, other] = ['quorvin-pdf-office-a1B2c3', 'quorvin'].map(name => join(tmpdir(), name)) as [
    string,
    string,
  ];
  for (const folder of [conversion, other]) mkdirSync(folder);
  const register = createRegistry(join(profile, 'conversions-en-cours'));
  for (const folder of [conversion, other]) register.add(folder);
  await removeInterruptedConversions();
  expect(left()).toEqual(['quorvin']);
});
