import { expect, test } from 'vitest';
import { latin1, latin1Bytes } from '../pdf/strings';
import { cutLayers } from './cutLayers';

const STATES = new Map([
  ['H', false],
  ['S', true],
]);

test.each([
  ['a whole layer', '/OC/H BDC q 2 w 0 0 m 9 9 l S Q EMC 5 5 m 6 6 l S', '5 5 m 6 6 l S'],
  ['one that sets colours', '/OC/H BDC 1 g 1 0 0 RG 0 g 0 0 m 9 9 l S EMC 5 5 m S', '1 0 0 RG 0 g 5 5 m S'],
  ['one inside another that is shown', '/OC/S BDC 1 1 m S /OC /H BDC 2 2 m S EMC EMC 3 3 m S', '1 1 m S 3 3 m S'],
  [
    'words that look like its end',
    '/OC/H BDC BT/F 9 Tf(a EMC \\) EMC)Tj ET EMC BT <BDC0> Tj (/OC/H BDC) Tj ET % /OC/H BDC',
    '/F 9 Tf BT <BDC0> Tj (/OC/H BDC) Tj ET % /OC/H BDC',
  ],
  ['other marked content', '/P <</MCID 0>> BDC 1 1 m S EMC /OC/K BDC EMC', undefined],
])('%s is cut out', (_, content, expected) => {
  const { data } = cutLayers(latin1Bytes(content), name => STATES.get(name)) ?? {};
  expect(data && latin1(data).replace(/\s+/g, ' ').trim()).toBe(expected);
});

test.each([
  ['clips what follows', '/OC/H BDC 0 0 9 9 re W n EMC 5 5 m S'],
  ['writes in the same line', 'BT /F 9 Tf /OC/H BDC (a) Tj EMC (b) Tj ET'],
  ['is described by marks around it', '/P <</MCID 0>> BDC /OC/H BDC 0 0 m S EMC EMC'],
  ['has no end', '/OC/H BDC 0 0 m S'],
])('a layer that %s is not cut out blindly', (_, content) => {
  expect(cutLayers(latin1Bytes(content), name => STATES.get(name))).toBeUndefined();
});
