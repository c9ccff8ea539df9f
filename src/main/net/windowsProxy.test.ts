import { expect, test } from 'vitest';
import { proxyAmong } from './windowsProxy';

test.each([
  ['proxy:8080', '', 'http://proxy:8080'],
  ['http=a:1;https=b:2', '', 'http://b:2'],
  ['http=a:1;ftp=c:3', '', ''],
  ['http://proxy:8080', '10.*;*.intra.fr', 'http://proxy:8080'],
  ['proxy:8080', '<local>;*.Mairie.fr', ''],
  ['proxy:8080', '<local>;mairie.fr', 'http://proxy:8080'],
  ['un:8080;deux:8080', '', 'http://un:8080'],
])('of "%s", except "%s", an office takes "%s"', (servers, exceptions, proxy) => {
  expect(proxyAmong(servers, exceptions, 'https://maj.mairie.fr/x')).toBe(proxy);
});

test('a host of the same network is known by its short name', () => {
  expect(proxyAmong('proxy:8080', '<local>', 'http://serveur/')).toBe('');
});
