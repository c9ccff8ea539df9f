import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { hostname, networkInterfaces } from 'node:os';
import { join, normalize } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startServer } from '../../../test/localServer';
import { pdfReaders } from '../../../test/pdfReaders';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { WEB_DEFAULTS, WEB_SHEET_DEFAULTS } from '../../core/creation/webPages';
import { webPageLayout } from '../../core/creation/webSheet';
import { watchOver } from '../files/watchedFolders';
import { findBrowser } from '../shell/chromium/browser/findBrowser';
import { createWebPrinter } from '../shell/chromium/webPrinting/webPrinter';
import { webSiteToPdf } from './webSiteToPdf';
import { type PrintWebPage, webToPdf } from './webToPdf';

let printer: ReturnType<typeof createWebPrinter>;
let profiles: string;

beforeAll(() => {
  profiles = join(temporaryFolder(afterAll), 'pages');
  printer = createWebPrinter(findBrowser(process.env), profiles);
  return () => printer.stop();
});

const textOf = (pdf: Uint8Array) => pdfReaders(pdf).pages().join('\n');
const convert = async (url: string, options = WEB_DEFAULTS) =>
  textOf((await webToPdf(printer.printWebPage, { kind: 'url', url }, options)).bytes);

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
  const text = textOf((await webToPdf(printer.printWebPage, { kind: 'html', html }, WEB_DEFAULTS)).bytes);
  expect(text).toMatch(/Bonjour[\s\S]*Fin/);
  expect([text.includes('du script'), asked]).toEqual([false, []]);
});

testWith.localPages.each([false, true])(
  'a page of the workstation shows pictures, styles and what was saved with it, and tells nobody where it lies (unseen: %s)',
  async isUnseen => {
    const folder = temporaryFolder();
    const site = join(folder, 'mes dossiers');
    for (const name of ['Budget_fichiers', 'Budget_2024', 'Traités']) mkdirSync(join(site, name), { recursive: true });
    const write = (name: string, text: string) => writeFileSync(join(site, name), text);
    const drawing = (text: string) => `<svg xmlns="http://www.w3.org/2000/svg"><text y="9">${text}</text></svg>`;
    write('logo.svg', drawing('LOGO'));
    write('Traités/scan.svg', drawing('SECRET'));
    write('Budget_fichiers/sheet.htm', 'FEUILLE<script>document.write(location)</script>');
    write('Budget_fichiers/more.css', 'p::after { content: "IMPORTE" }');
    write('style.css', '@import "Budget_fichiers/more.css"; p::before { content: "STYLE" }');
    const closed = ['notes.txt', 'other.html', 'data.js', 'data.xml', 'Budget_2024/sheet.htm', '../notes.txt'];
    for (const name of closed) write(name, name.endsWith('js') ? 'document.write("SECRET")' : 'SECRET');

    const told: string[] = [];
    const { address } = await startServer(({ url, headers }, response) => {
      told.push(decodeURIComponent(url + JSON.stringify(headers)));
      response.end();
    });
    const server = address.replace('127.0.0.1', 'site.example');
    // There, for a page, stands for the web.
    const print: PrintWebPage = (page, layout) =>
      printer.printWebPage({ ...page, findHost: async () => [{ address: '127.0.0.1', family: 4 }] }, layout);
    const frames = [...closed, 'missing.html', 'logo.svg', 'Traités/scan.svg', 'Budget_fichiers/sheet.htm'];
    write(
      'Budget.htm',
      `<meta charset="utf-8"><meta name="referrer" content="unsafe-url"><link rel="stylesheet" href="style.css"><p>Page</p>
      ${frames.map(name => `<iframe src="${name}"></iframe><embed src="${name}"><object data="${name}"></object>`).join('')}
      <link rel="import" href="notes.txt"><script src="data.js"></script><a href="other.html">lien</a>
      <script>
        document.write(location);
        new Image().src = '${server}/?' + location;
        fetch('notes.txt').then(answer => answer.text()).then(text => document.body.append(text));
        setTimeout(() => { location = 'notes.txt' }, 300);
      </script>`,
    );
    watchOver(site);
    const source = { kind: 'file', path: join(site, 'Budget.htm'), isUnseen } as const;
    const { bytes: pdf, leftOut } = await webToPdf(print, source, WEB_DEFAULTS);
    const text = textOf(pdf);
    for (const word of ['STYLE', 'IMPORTE', 'LOGO', 'FEUILLE', 'Page']) expect(text).toContain(word);
    expect(text).not.toContain('SECRET');
    // The user learns what of his own files is missing, but not of those that aren't there.
    expect(leftOut?.sort()).toEqual([...closed, 'Traités/scan.svg'].map(normalize).sort());
    expect(told.length > 0).toBe(!isUnseen);
    for (const said of [text, pdfReaders(pdf).everything(), ...told])
      expect(said).not.toMatch(/mes.{0,3}dossiers|pages-web/);
  },
);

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
    const text = textOf((await webToPdf(printer.printWebPage, { kind: 'file', path }, WEB_DEFAULTS)).bytes);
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
