/*
 * Runs files through the batch function of a built page and lets the caller see what the browser
 * costs meanwhile. One local HTTP server hands the files to the page and takes the finished ones
 * back, while a second one serves the page itself. The caller awaits `run`, reads `usage` while
 * the browser still lives, and calls `stop` last, which ends the browser and both servers and
 * removes the built page.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { chromium } from 'playwright-core';
import { preview } from 'vite';
import { bundleProbe } from '../../test/buildProbe/bundle';
import { browserPath } from './files';

interface BatchFiles {
  paths: readonly string[];
  /** By the file's name. */
  passwords?: ReadonlyMap<string, string>;
  onMade?(name: string, bytes: Buffer): void;
}

/** A page of a browser, in which these files go through batches. */
export async function openBatchPage({ paths, passwords, onMade }: BatchFiles) {
  // The page asks for files by name alone, so of two paths with the same file name the later one
  // is kept.
  const files = new Map(paths.map(file => [basename(file), file]));
  const browserServer = await chromium.launchServer({ executablePath: browserPath() });

  const exchange = createServer(async (request, response) => {
    const name = decodeURIComponent((request.url ?? '').slice(1));
    const file = files.get(name);
    response.setHeader('Access-Control-Allow-Origin', '*');
    response.setHeader('Access-Control-Expose-Headers', 'x-password');
    if (request.method === 'POST') {
      onMade?.(name, await buffer(request));
      response.end();
      return;
    }
    const password = passwords?.get(name);
    // A header can't carry every letter a password may have, so it travels percent-encoded.
    if (password) response.setHeader('x-password', encodeURI(password));
    response.end(file && readFileSync(file));
  }).listen(0, '127.0.0.1');
  // The system picks the port, as 0 was asked for, and `run` can read it only once the server
  // listens.
  await once(exchange, 'listening');

  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  await bundleProbe(folder);
  const server = await preview({ configFile: false, build: { outDir: folder }, preview: { port: 0 } });
  const browser = await chromium.connect(browserServer.wsEndpoint());
  const page = await browser.newPage();
  await page.goto(`${server.resolvedUrls?.local[0]}index.html`);
  await page.waitForFunction(() => window.probeBatch);

  return {
    run: (options: object) =>
      page.evaluate(([address, names, options]) => window.probeBatch(address, names, options as never), [
        `http://127.0.0.1:${(exchange.address() as AddressInfo).port}`,
        [...files.keys()],
        options,
      ] as const),
    /** Of the browser with all its processes: what they hold, and how long they have worked. */
    usage: () => usageOf(browserServer.process().pid ?? 0),
    async stop() {
      await browserServer.close();
      await server.close();
      exchange.close();
      rmSync(folder, { recursive: true });
    },
  };
}

function usageOf(parent: number) {
  const lines = execFileSync('ps', ['-eo', 'pid=,ppid=,rss=,cputimes='], { encoding: 'utf8' }).trim().split('\n');
  const processes = lines.map(line => line.trim().split(/\s+/).map(Number) as [number, number, number, number]);
  // Grows the set until a pass adds nothing. With parent 1000 and the entries 40 (child of 900)
  // and 900 (child of 1000), the first pass adds 900, the second 40, and the third ends the loop.
  const own = new Set([parent]);
  // Numbers of processes begin anew: a child may have a lower one.
  for (let known = 0; known < own.size; ) {
    known = own.size;
    for (const [pid, parent] of processes) if (own.has(parent)) own.add(pid);
  }
  const sum = (column: 2 | 3) => processes.reduce((sum, entry) => sum + (own.has(entry[0]) ? entry[column] : 0), 0);
  // `ps` tells `rss` in kilobytes. Memory that processes share counts once for each of them.
  return { megabytes: Math.round(sum(2) / 1024), seconds: sum(3) };
}
