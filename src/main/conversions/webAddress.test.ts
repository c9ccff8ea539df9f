import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { createHostFinder } from './hostFinder';
import { webStart } from './webAddress';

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
  const { mayLoad } = await webStart({ kind: 'url', url });
  expect(await mayLoad(other)).toBe(expected);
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

testWith.links('a page of the workstation loads files of its folder and below, wherever links lead', async () => {
  const folder = temporaryFolder();
  const site = join(folder, 'site');
  mkdirSync(join(site, 'images'), { recursive: true });
  for (const name of ['secret.txt', 'site/page.html', 'site/images/été 1.png']) writeFileSync(join(folder, name), '');
  symlinkSync(join(folder, 'secret.txt'), join(site, 'lien.txt'));
  symlinkSync(folder, join(site, 'dehors'));
  symlinkSync(site, join(folder, 'ici'));

  const loaded = async (start: string, ...links: string[]) => {
    const { address, mayLoad } = await webStart({ kind: 'file', path: join(folder, start) });
    return Promise.all(links.map(link => mayLoad(new URL(link, address).href)));
  };
  const inside = ['images/été 1.png', 'images/../page.html?x#y'];
  expect(await loaded('site/page.html', ...inside)).toEqual([true, true]);
  expect(await loaded('ici/page.html', ...inside, `${pathToFileURL(site)}/page.html`)).toEqual([true, true, true]);
  const outside = [
    '../secret.txt',
    '..%2fsecret.txt',
    'lien.txt',
    'dehors/secret.txt',
    'images',
    '.',
    '//server/a.png',
  ];
  expect(await loaded('site/page.html', ...outside)).toEqual(outside.map(() => false));
});

test.each([
  [{ kind: 'url', url: 'ftp://site.example/' }, 'Adresse web attendue'],
  [{ kind: 'url', url: 'site.example' }, 'Adresse web attendue'],
  [{ kind: 'file', path: '/etc/passwd' }, 'Fichier HTML attendu'],
  [{ kind: 'file', path: '/missing/page.html' }, '« page.html » est introuvable'],
] as const)('%o is refused', async (source, reason) => {
  await expect(webStart(source)).rejects.toThrow(reason);
});
