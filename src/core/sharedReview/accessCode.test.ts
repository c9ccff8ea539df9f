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
  // Of SHA-256 over "sel:mot", as `printf sel:mot | sha256sum` gives it.
  expect(newAccessCode('  ')).toBeUndefined();
});
