import { expect, test } from 'vitest';
import { relativeLinkPath, resolveLinkPath } from '../links/linkPaths';
import { asciiUrl, isLinkableFile, normalizeUrl } from './addresses';
import { parseExtraTypes } from './canOpenAttachment';

test.each([
  [' exemple.fr/a ', 'https://exemple.fr/a'],
  ['exemple.fr:8080/a', 'https://exemple.fr:8080/a'],
  ['a.b@exemple.fr', 'mailto:a.b@exemple.fr'],
  ['HTTP://a', 'HTTP://a'],
  ...['a b.fr', 'ftp://a.fr', 'javascript:a.fr', 'serveur:80', '10.0.0.1', 'mailto:', 'http://'].map(text => [
    text,
    null,
  ]),
])('the address %j is %j', (typed, url) => {
  expect(normalizeUrl(typed as string)).toBe(url);
});

test('an address is escaped once', () => {
  const url = asciiUrl('https://[::1]/é%2F%26 100%');
  expect([url, asciiUrl(url)]).toEqual(Array(2).fill('https://[::1]/%C3%A9%2F%26%20100%25'));
});

test.each([
  ['C:\\a.b\\plan.DOCX', true],
  ['a.PDF ', true],
  ...[
    'a.exe',
    'a.lnk ',
    'a.exe.',
    'a.exe::$DATA',
    'a.b/c',
    'a?.pdf',
    'file://a.pdf',
    'a\0.pdf',
    'a\n.pdf',
    'fdp.\u202exslx',
  ].map(path => [path, false]),
] as [string, boolean][])('a link may lead to %j: %s', (path, may) => {
  expect(isLinkableFile(path)).toBe(may);
});

test.each([
  ['C:\\Docs\\a\\', 'C:\\Docs\\b\\x.pdf', '../b/x.pdf'],
  ['C:\\Docs', 'C:\\Docs\\x.pdf', 'x.pdf'],
  ['C:\\Docs', 'D:\\x.pdf', 'D:\\x.pdf'],
  ['\\\\srv\\a', '\\\\srv\\a\\x.pdf', '\\\\srv\\a\\x.pdf'],
  ['/home/a/b', '/home/x.pdf', '../../x.pdf'],
  ['/home/a', '/mnt/x.pdf', '/mnt/x.pdf'],
  [undefined, 'C:\\x.pdf', 'C:\\x.pdf'],
])('from %s, %s is %s', (folder, target, path) => {
  expect(relativeLinkPath(folder, target)).toBe(path);
  expect(resolveLinkPath(folder, path)).toBe(target);
});

test.each([
  ['\\\\srv\\actes\\a', '../../../../../autre/share/x.pdf', '\\\\srv\\actes\\autre\\share\\x.pdf'],
  ['C:\\a', '../..//autre/share/x.pdf', 'C:\\autre\\share\\x.pdf'],
  ['C:\\a', '/autre/share/x.pdf', 'C:\\a\\autre\\share\\x.pdf'],
  ['C:\\a', '/D/actes/x.pdf', 'D:\\actes\\x.pdf'],
  ['/home/a', '../../..//autre/x.pdf', '/autre/x.pdf'],
])('from %s, %s leads to no other server but to %s', (folder, path, target) => {
  expect(resolveLinkPath(folder, path)).toBe(target);
});

test('the types that the user adds never include a program', () => {
  expect(parseExtraTypes('dwg, .dxf ; exe *.BAT pdf dwg a/b')).toEqual({
    types: ['dwg', 'dxf'],
    refused: ['exe', 'bat'],
  });
});
