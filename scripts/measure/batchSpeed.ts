// Times a batch in a page beside qpdf, run for each file, with the pauses of the page and the memory of its browser.
//   npm run measure -- batchSpeed [--options JSON] [--password NAME.pdf=PASSWORD]… [--keep FOLDER] FILE_OR_FOLDER…
import { execFileSync, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { parseArgs } from 'node:util';
import { chromium } from 'playwright-core';
import { preview } from 'vite';
import { bundleProbe } from '../../test/buildProbe/bundle';
import { browserPath, pdfFiles } from './files';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    options: { type: 'string', default: '{"output":"pdf"}' },
    password: { type: 'string', multiple: true, default: [] },
    keep: { type: 'string' },
  },
});
const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
if (values.keep) mkdirSync(values.keep, { recursive: true });
const files = new Map(pdfFiles(positionals).map(file => [basename(file), file]));
const passwords = new Map(values.password.map(entry => entry.split('=', 2) as [string, string]));

const browserServer = await chromium.launchServer({ executablePath: browserPath() });
const megabytes: number[] = [];

/** Of the browser with all its processes: what they hold, and how long they have worked. */
function usage() {
  const lines = execFileSync('ps', ['-eo', 'pid=,ppid=,rss=,cputimes='], { encoding: 'utf8' }).trim().split('\n');
  const processes = lines.map(line => line.trim().split(/\s+/).map(Number) as [number, number, number, number]);
  const own = new Set([browserServer.process().pid]);
  // Numbers of processes begin anew: a child may have a lower one.
  for (let known = 0; known < own.size; ) {
    known = own.size;
    for (const [pid, parent] of processes) if (own.has(parent)) own.add(pid);
  }
  const sum = (column: 2 | 3) => processes.reduce((sum, entry) => sum + (own.has(entry[0]) ? entry[column] : 0), 0);
  return { megabytes: Math.round(sum(2) / 1024), seconds: sum(3) };
}

/** How long the programs have worked that this one has started. */
function ofChildren() {
  const [, user = 0, system = 0] = /^.*\) (?:\S+ ){13}(\d+) (\d+)/.exec(readFileSync('/proc/self/stat', 'utf8')) ?? [];
  return (Number(user) + Number(system)) / 100;
}

const exchange = createServer(async (request, response) => {
  const name = decodeURIComponent((request.url ?? '').slice(1));
  const file = files.get(name);
  response.setHeader('Access-Control-Allow-Origin', '*');
  response.setHeader('Access-Control-Expose-Headers', 'x-password');
  if (request.method === 'POST') {
    const made = await buffer(request);
    if (values.keep) writeFileSync(join(values.keep, name), made);
    response.end();
    if (megabytes.push(0) % 50 === 0) megabytes[megabytes.length - 1] = usage().megabytes;
    return;
  }
  const password = passwords.get(name);
  if (password) response.setHeader('x-password', encodeURI(password));
  response.end(file && readFileSync(file));
}).listen(0, '127.0.0.1');
await once(exchange, 'listening');

await bundleProbe(join(folder, 'probe'));
const server = await preview({
  configFile: false,
  build: { outDir: join(folder, 'probe') },
  preview: { port: 0 },
});
const browser = await chromium.connect(browserServer.wsEndpoint());
const page = await browser.newPage();
await page.goto(`${server.resolvedUrls?.local[0]}index.html`);
await page.waitForFunction(() => window.probeBatch);
const { ms, pauseMs, told } = await page.evaluate(
  ([address, names, options]) => window.probeBatch(address, names, options),
  [
    `http://127.0.0.1:${(exchange.address() as AddressInfo).port}`,
    [...files.keys()],
    JSON.parse(values.options),
  ] as const,
);
const { seconds } = usage();
await browserServer.close();
await server.close();
exchange.close();

const [start, before] = [performance.now(), ofChildren()];
for (const file of files.values())
  spawnSync('qpdf', ['--no-warn', file, join(folder, 'qpdf.pdf')], { stdio: 'ignore', timeout: 60_000 });
const qpdfMs = performance.now() - start;
const qpdfSeconds = ofChildren() - before;
rmSync(folder, { recursive: true });

for (const { name, note, error } of told) if (error || note) console.log(`  ${name}  ${error ?? note}`);
const slowest = told.sort((a, b) => b.ms - a.ms).slice(0, 5);
console.log({
  files: files.size,
  failed: told.filter(({ error }) => error).length,
  'ours, s': ms / 1000,
  'qpdf, s': qpdfMs / 1000,
  'processor time, s': seconds,
  'of qpdf, s': qpdfSeconds,
  'time to qpdf': ms / qpdfMs,
  'longest pause, ms': Math.round(pauseMs),
  'browser after each 50 files, MB': megabytes.filter(Boolean).join(' '),
  slowest: slowest.map(({ name, ms }) => `${name} ${Math.round(ms)}`).join(', '),
});
