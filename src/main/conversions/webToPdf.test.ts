import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { hostname, networkInterfaces } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startServer } from '../../../test/localServer';
import { pdfReaders } from '../../../test/pdfReaders';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { WEB_DEFAULTS, WEB_SHEET_DEFAULTS } from '../../core/creation/webPages';
import { webPageLayout } from '../../core/creation/webSheet';
import { findBrowser } from '../shell/chromium/browser/findBrowser';
import { createWebPrinter } from '../shell/chromium/webPrinting/webPrinter';
import { webStart } from './webAddress';
import { webSiteToPdf } from './webSiteToPdf';
import { webToPdf } from './webToPdf';

let printer: ReturnType<typeof createWebPrinter>;
let profiles: string;

beforeAll(() => {
  profiles = join(temporaryFolder(afterAll), 'pages');
  printer = createWebPrinter(findBrowser(process.env), profiles);
  return () => printer.stop();
});

const textOf = (pdf: Uint8Array) => pdfReaders(pdf).pages().join('\n');
const convert = async (url: string, options = WEB_DEFAULTS) =>
  textOf(await webToPdf(printer.printWebPage, { kind: 'url', url }, options));

/** All by which a page can call the server. */
const calling = (server: string) => `<!doctype html><title>Courriel</title>
  <link rel="icon" href="${server}/icon"><link rel="stylesheet" href="${server}/style">
  <link rel="prefetch" href="${server}/prefetch"><link rel="preload" as="image" href="${server}/preload">
  <link rel="preconnect" href="${server}"><link rel="dns-prefetch" href="${server}">
  <style>@import "${server}/import"; @font-face { font-family: x; src: url(${server}/font) } p { font-family: x }</style>
  <p style="background: url(${server}/background)">Bonjour</p>
  <img src="${server}/picture"><img loading="lazy" srcset="${server}/set 1x"><svg><image href="${server}/svg"/></svg>
  <iframe src="${server}/frame"></iframe><iframe srcdoc="<img src='${server}/inner'>"></iframe>
  <object data="${server}/object"></object><embed src="${server}/embed"><video src="${server}/video" poster="${server}/poster" autoplay></video>
  <form action="${server}/form"></form><a href="${server}/link" ping="${server}/ping">lien</a>
  <script>
    document.write('du script');
    new WebSocket('${server.replace('http', 'ws')}/socket');
    navigator.sendBeacon('${server}/beacon');
  </script>`;

test('a mail calls nobody, runs no script and may hold large pictures', async () => {
  const { address, asked } = await startServer(({ url, headers }, response) => {
    response.setHeader('Content-Type', 'text/html').end(url === '/' ? calling(`http://${headers.host}`) : '');
  });
  expect(await convert(address)).toContain('du script');
  expect(asked.length).toBeGreaterThan(15);

  asked.length = 0;
  const picture = `<img width="9" src="data:image/bmp;base64,${Buffer.alloc(4_000_000).toString('base64')}">`;
  const html = `${calling(address)}${picture}<meta http-equiv="refresh" content="0; url=${address}/refresh">Fin`;
  const text = textOf(await webToPdf(printer.printWebPage, { kind: 'html', html }, WEB_DEFAULTS));
  expect(text).toMatch(/Bonjour[\s\S]*Fin/);
  expect([text.includes('du script'), asked]).toEqual([false, []]);
});

testWith.localPages('a page of the workstation shows nothing from outside its folder', async () => {
  const folder = temporaryFolder();
  mkdirSync(join(folder, 'site'));
  const write = (name: string, text: string) => writeFileSync(join(folder, name), text);
  write('secret.html', 'SECRET');
  write('secret.css', 'p::after { content: "SECRET" }');
  write('secret.js', 'document.write("SECRET")');
  write('site/beside.html', 'à côté');
  write(
    'site/page.html',
    `<meta charset="utf-8"><p>Page</p><iframe src="beside.html"></iframe><iframe src="../secret.html"></iframe>
    <iframe src="file://${folder}/secret.html"></iframe><embed src="../secret.html"><object data="../secret.html"></object>
    <link rel="stylesheet" href="../secret.css"><script src="../secret.js"></script>
    <script>fetch('../secret.html').then(answer => answer.text()).then(text => document.body.append(text))</script>`,
  );
  const source = { kind: 'file', path: join(folder, 'site/page.html') } as const;
  const text = textOf(await webToPdf(printer.printWebPage, source, WEB_DEFAULTS));
  expect(text).toMatch(/Page[\s\S]*à côté/);
  expect(text).not.toContain('SECRET');
});

testWith.localPages('a page that nobody has chosen shows no documents beside it, and reaches no server', async () => {
  const folder = temporaryFolder();
  for (const name of ['Budget_fichiers', 'Budget 2', 'Traités']) mkdirSync(join(folder, name));
  const write = (name: string, text: string) => writeFileSync(join(folder, name), text);
  const frames = ['Budget_fichiers/sheet.htm', 'Budget 2/sheet.htm', 'other.html', 'logo.svg', 'Traités/scan.svg'];
  for (const name of frames) {
    const text = name.replace(/\W/g, '');
    write(
      name,
      name.endsWith('svg') ? `<svg xmlns="http://www.w3.org/2000/svg"><text y="9">${text}</text></svg>` : text,
    );
  }
  const path = join(folder, 'Budget.htm');
  write('Budget.htm', `Page ${frames.map(name => `<iframe src="${name}"></iframe>`).join('')}`);
  const source = { kind: 'file', path, isUnseen: true } as const;
  const text = textOf(await webToPdf(printer.printWebPage, source, WEB_DEFAULTS));
  expect(text.match(/\w+/g)?.sort()).toEqual(['Budget_fichierssheethtm', 'Page', 'logosvg']);

  const { isOffline, mayLoad } = await webStart(source);
  expect([isOffline, await mayLoad('https://intranet.example/')]).toEqual([true, false]);
});

testWith.localPages(
  'a page from elsewhere reaches no service of this computer, by whatever name or address',
  async () => {
    const { address, asked } = await startServer(undefined, '0.0.0.0');
    const { port } = new URL(address);
    const own = Object.values(networkInterfaces()).flatMap(
      found => found?.find(({ family }) => family === 'IPv4') ?? [],
    );
    const hosts = [hostname(), '127.0.0.1', 'localhost', ...own.map(({ address }) => address)];
    const path = join(temporaryFolder(), 'page.html');
    writeFileSync(path, `Page ${hosts.map(host => calling(`http://${host}:${port}`)).join('')}`);
    const text = textOf(await webToPdf(printer.printWebPage, { kind: 'file', path }, WEB_DEFAULTS));
    expect(text).toContain('Page');
    expect(asked).toEqual([]);
  },
);

test('nothing that a page asks for holds it up, and it may lead on to another', async () => {
  const { address, asked } = await startServer(({ url }, response) => {
    response.setHeader('Content-Type', 'text/html');
    if (url === '/') {
      response.end(`Avant<script>
        alert(1); confirm(2); prompt(3); print(); open('/popup');
        onbeforeunload = event => event.preventDefault();
        navigator.geolocation.getCurrentPosition(() => {});
        setTimeout(() => { location = '/next' }, 300);
      </script>`);
    } else if (url === '/next') response.writeHead(302, { Location: '/protected' }).end();
    else response.writeHead(401, { 'WWW-Authenticate': 'Basic realm="a"' }).end('Interdit');
  });
  expect(await convert(address)).toContain('Interdit');
  expect(asked).not.toContain('GET /popup');
});

test('an address without a page says so', async () => {
  const { address } = await startServer(({ url }, response) => {
    if (url === '/file') response.setHeader('Content-Type', 'application/zip').end('PK');
    else response.writeHead(302, { Location: 'file:///etc/hostname' }).end();
  });
  const noPage = 'Cette adresse ne mène à aucune page web.';
  await expect(convert(`${address}/file`)).rejects.toThrow(noPage);
  await expect(convert(`${address}/elsewhere`)).rejects.toThrow(noPage);
  await expect(convert('https://missing.example/')).rejects.toThrow('missing.example est introuvable');
  const path = join(temporaryFolder(), 'été.html');
  const missing = webToPdf(printer.printWebPage, { kind: 'file', path }, WEB_DEFAULTS);
  await expect(missing).rejects.toThrow('« été.html » est introuvable');
  await expect(convert('http://127.0.0.1:64999/')).rejects.toThrow('127.0.0.1:64999 n’est pas joignable');
  await expect(convert(address.replace('http', 'https'))).rejects.toThrow('le certificat de 127.0.0.1');
});

test('a page that hangs ends in time, with its browser', async () => {
  const hanging = {
    waitMs: 0,
    limitMs: 2000,
    mayLoad: async () => true,
    findHost: async () => [],
    address: `data:text/html,<script>for (;;);</script>`,
  };
  const before = readdirSync(profiles);
  const layout = () => webPageLayout(WEB_SHEET_DEFAULTS, null);
  await expect(printer.printWebPage(hanging, layout)).rejects.toThrow('trop de temps');
  await expect.poll(() => readdirSync(profiles).length).toBeLessThan(before.length);
  const { address } = await startServer((_, response) => response.end('Après'));
  expect(await convert(address)).toContain('Apr');
});

test('a site gives its nearest pages first, each once, until it is stopped', async () => {
  const pages: Record<string, string> = {
    '/': '<title>Accueil</title><a href="/a#1">A</a><a href="/a#2">A</a><a href="/b">B</a><a href="/x.pdf">X</a><a href="http://other.example">O</a>',
    '/a': '<title>A</title><a href="/c">C</a><a href="/">Accueil</a>',
    '/b': '<p>sans titre</p>',
    '/c': '<title>C</title><a href="/d">D</a>',
  };
  const { address } = await startServer(({ url = '' }, response) => {
    response.setHeader('Content-Type', 'text/html').end(pages[url]);
  });
  const told: string[] = [];
  const convertSite = (levels: number, stopAfter = 9) => {
    const stop = new AbortController();
    const tell = (converted: number, found: number) => {
      told.push(`${converted}/${found}`);
      // The next page is just opening then.
      if (converted === stopAfter) setTimeout(() => stop.abort(), 5);
    };
    return webSiteToPdf(printer.printWebPage, { kind: 'url', url: address }, { levels }, tell, stop.signal);
  };
  const { pages: converted, stopped } = await convertSite(2);
  expect(converted.map(({ title }) => title)).toEqual(['Accueil', 'A', `${address}/b`, 'C']);
  expect([stopped, told]).toEqual([false, ['1/3', '2/4', '3/4', '4/4']]);
  expect(await convertSite(1, 2)).toMatchObject({ pages: [{ title: 'Accueil' }, { title: 'A' }], stopped: true });
});
