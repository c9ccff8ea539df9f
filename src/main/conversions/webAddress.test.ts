import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { createHostFinder } from './hostFinder';
import { fromWebSource } from './webAddress';

test.each([
  ['http://site.example/a', 'https://other.example/', true],
  ['http://site.example/a', 'file:///etc/passwd', false],
  ['http://site.example/a', 'chrome://version', false],
  ['http://site.example/a', 'http://127.0.0.1:8080/', false],
  ['http://site.example/a', 'http://2130706433/', false],
  ['http://site.example/a', 'http://x.localhost./', false],
  ['http://site.example/a', 'http://[::ffff:127.0.0.1]/', false],
  ['http://site.example/a', 'http://[::]/', false],
  ['http://site.example/a', `http://${hostname().toUpperCase()}:631/`, false],
  ['http://127.example/a', 'http://127.example/b', true],
  ['http://localhost:3000/a', 'http://127.0.0.1:8080/', true],
])('from %s to %s: %s', async (url, other, expected) => {
  expect(await fromWebSource({ kind: 'url', url }, ({ mayLoad }) => mayLoad(other))).toBe(expected);
});

test.each([
  ['site.example', 'intranet.example', ['10.1.2.3']],
  ['site.example', 'here.example', []],
  ['site.example', 'both.example', []],
  ['site.example', '[::1]', []],
  ['both.example', 'here.example', []],
  ['here.example', 'here.example', ['127.0.0.1']],
])('a page of %s reaches %s at %j, whatever its name says later', async (start, host, expected) => {
  const names = { 'site.example': ['192.0.2.200'], 'intranet.example': ['10.1.2.3'], 'here.example': ['127.0.0.1'] };
  const told = new Map(Object.entries({ ...names, 'both.example': ['192.0.2.200', '::ffff:127.0.0.1'] }));
  const findHost = createHostFinder(start, async name => {
    const addresses = told.get(name) ?? [name];
    told.set(name, ['127.0.0.1']);
    return addresses.map(address => ({ address, family: 4 }));
  });
  for (const _ of ['first', 'again']) expect((await findHost(host)).map(({ address }) => address)).toEqual(expected);
});

testWith.links(
  'a page of the workstation loads what it may show of its folder and below, and follows no links there',
  async () => {
    const folder = temporaryFolder();
    const site = join(folder, 'site');
    for (const name of ['images', 'page_files']) mkdirSync(join(site, name), { recursive: true });
    // Browsers name what they save by its address.
    const style = `page_files/site.example_${'style+'.repeat(38)}`;
    for (const name of ['a.png', 'site/page.html', 'site/images/été 1.png', 'site/notes.txt', `site/${style}`])
      writeFileSync(join(folder, name), '');
    symlinkSync(join(folder, 'a.png'), join(site, 'lien.png'));
    symlinkSync(join(site, 'notes.txt'), join(site, 'notes.png'));
    symlinkSync(folder, join(site, 'dehors'));
    symlinkSync(site, join(folder, 'ici'));

    const loaded = (start: string, ...links: string[]) =>
      fromWebSource({ kind: 'file', path: join(folder, start) }, ({ address, mayLoad }) =>
        Promise.all(links.map(async link => !!(await mayLoad(new URL(link, address).href)))),
      );
    const inside = ['images/été 1.png', 'images/../page.html?x#y', style];
    for (const start of ['site/page.html', 'ici/page.html'])
      expect(await loaded(start, ...inside)).toEqual(inside.map(() => true));
    const closed = [
      ...[
        'notes.txt',
        'notes.png',
        '../a.png',
        '..%2fa.png',
        'lien.png',
        'dehors/a.png',
        'images',
        '.',
        '//server/a.png',
      ],
      // A page that asks for its own place would learn by a picture whether it has guessed it.
      `${pathToFileURL(site)}/images/été 1.png`,
    ];
    expect(await loaded('site/page.html', ...closed)).toEqual(closed.map(() => false));
  },
);

test.each([
  [{ kind: 'url', url: 'ftp://site.example/' }, 'Adresse web attendue'],
  [{ kind: 'url', url: 'site.example' }, 'Adresse web attendue'],
  [{ kind: 'file', path: '/etc/passwd' }, 'Fichier HTML attendu'],
  [{ kind: 'file', path: '/missing/page.html' }, '« page.html » est introuvable'],
] as const)('%o is refused', async (source, reason) => {
  await expect(fromWebSource(source, async () => {})).rejects.toThrow(reason);
});
