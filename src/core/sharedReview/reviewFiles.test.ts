import { expect, test } from 'vitest';
import { isReviewPath, participantName, reviewDir } from './reviewFiles';

test.each([
  ['Anne Dupont', 'Anne_Dupont'],
  ['Équipe B / Révision ?', /^Equipe_B_Revision-/],
  ['Con', 'Con_'],
  ['aux.dupont', /^aux_\.dupont-/],
  ['..x', /^x-/],
  ['Dupont J.', /^Dupont_J\.-.*[^.]$/],
  ['山田', /^anonyme-/],
  ['?', 'anonyme'],
])('%s has files called %s', (author, name) => {
  expect(participantName(author)).toEqual(typeof name === 'string' ? name : expect.stringMatching(name));
  expect(isReviewPath(`${reviewDir('abcdefgh')}/presence/${participantName(author)}.json`)).toBe(true);
});

test('no two participants share a file, whatever the system makes of capitals', () => {
  const authors = 'Élodie|Elodie|ELODIE|elodie|Elodié|Anne Dupont|Anne_Dupont|anne dupont|Con|CON|Con_|山田|田山';
  const names = authors.split('|').map(author => participantName(author).toLowerCase());
  expect(new Set(names).size).toBe(names.length);
});
