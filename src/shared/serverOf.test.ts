import { expect, test } from 'vitest';
import { pathOfAddress, serverOf } from './serverOf';

test.each([
  ['\\\\Serveur\\actes\\a.pdf', 'serveur'],
  ['//serveur/actes/a.pdf', 'serveur'],
  ['\\/serveur/actes\\a.pdf', 'serveur'],
  ['\\\\serveur@80\\DavWWWRoot\\a.pdf', 'serveur@80'],
  ['\\\\serveur@SSL\\DavWWWRoot\\a.pdf', 'serveur@ssl'],
  ['\\\\?\\UNC\\serveur\\actes\\a.pdf', 'serveur'],
  ['//./unc/serveur/actes/a.pdf', 'serveur'],
  ['\\??\\UNC\\serveur\\actes\\a.pdf', 'serveur'],
  ['\\\\.\\UNC\\serveur\\..\\autre\\a.pdf', 'unc\\serveur\\..\\autre\\a.pdf'],
  ['\\\\.\\C:\\..\\UNC\\autre\\a.pdf', 'c:\\..\\unc\\autre\\a.pdf'],
  ['\\\\?\\GLOBALROOT\\Device\\Mup\\serveur\\a.pdf', 'globalroot\\device\\mup\\serveur\\a.pdf'],
  ['file://serveur/actes/a.pdf', 'serveur'],
  ['FILE:%5C%5Cserveur/actes/100%25.pdf', 'serveur'],
  ['file://localhost//serveur/actes/a.pdf', 'serveur'],
])('%s leads to the server %s', (path, server) => {
  expect(serverOf(path)).toBe(server);
});

test.each([
  'C:\\actes\\a.pdf',
  'C:\\\\serveur\\a.pdf',
  '\\\\?\\C:\\actes\\a.pdf',
  '\\\\?\\Volume{b75e2c83-0000}\\a.pdf',
  'file:///home/a.pdf',
  '/home/a.pdf',
  '\\actes\\a.pdf',
  'actes//a.pdf',
  '../a.pdf',
  '',
])('%j stays on this computer', path => {
  expect(serverOf(path)).toBeUndefined();
});

test.each([
  ['file:///C:/mes%20actes/a.pdf', 'C:/mes actes/a.pdf'],
  ['file://localhost/C:/a.pdf', 'C:/a.pdf'],
  ['file://C:/a.pdf', 'C:/a.pdf'],
  ['file:///home/a.pdf', '/home/a.pdf'],
  ['file://serveur/actes/a.pdf', '//serveur/actes/a.pdf'],
  ['file:////serveur/actes/a.pdf', '//serveur/actes/a.pdf'],
  ['file:a.pdf', 'a.pdf'],
  ['a%20b.pdf', 'a b.pdf'],
  ['100%.pdf', '100%.pdf'],
])('the address %s is the path %s', (address, path) => {
  expect(pathOfAddress(address)).toBe(path);
});
