import { expect, test } from 'vitest';
import { plainMailLink } from './mailLink';

test.each([
  ['a@b.fr,c@d.fr?subject=R%C3%A9union&body=Un%0D%0ADeux', 'a@b.fr,c@d.fr?subject=R%C3%A9union&body=Un%0D%0ADeux'],
  ['?To=a@b.fr&CC=c@d.fr&bcc=e@f.fr', '?to=a@b.fr&cc=c@d.fr&bcc=e@f.fr'],
  ['a@b.fr?attach=/etc/passwd&%41ttachment=x&subject=ok&amp;attach=x', 'a@b.fr?subject=ok'],
  // What some mail programs, and those that call them, would take for one more field.
  ["a@b.fr?subject=x,attachment='/etc/passwd'", 'a@b.fr?subject=x%2Cattachment%3D%27%2Fetc%2Fpasswd%27'],
  ['a@b.fr%0Aattach:x?subject=x%0D%0AAttach:%20x', 'a@b.fr%20attach%3Ax?subject=x%20Attach%3A%20x'],
  ['%22Dupont%2C%20A%22%20%3Ca@b.fr%3E', '%22Dupont%2C%20A%22%20%3Ca@b.fr%3E'],
  ['a@b.fr?subject=R%E9union+1#x', 'a@b.fr?subject=R%C3%A9union%2B1'],
])('of mailto:%s the mail program gets %s', (given, passed) => {
  expect(plainMailLink(`mailto:${given}`)).toBe(`mailto:${passed}`);
});
