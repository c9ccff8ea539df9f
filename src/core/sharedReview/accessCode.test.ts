import { expect, test } from 'vitest';
import { accessCodeMatches, newAccessCode } from './accessCode';

test('an access code opens with blanks around it, and no other does', () => {
  const code = newAccessCode(' Été 24 ');
  expect(['Été 24', 'Été 24 ', 'été 24', ''].map(typed => accessCodeMatches({ code }, typed))).toEqual([
    true,
    true,
    false,
    false,
  ]);
  expect(newAccessCode('  ')).toBeUndefined();
  // What `printf sel:mot | sha256sum` gives: codes lie in folders that other versions read, too.
  const stored = { salt: 'sel', hash: '9ec5ff68cb7b17c22e2b5054461bdc776ce14e6d028830ca9cf709810d49d2d5' };
  expect(accessCodeMatches({ code: stored }, 'mot')).toBe(true);
});
