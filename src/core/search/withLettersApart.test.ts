import { expect, test } from 'vitest';
import { findInText } from './findInPage';
import { withLettersApart } from './withLettersApart';

test.each([
  ['Quéffelec', 'Mme Qu´effelec'],
  ['Maëlys', 'Ma¨elys Kerbrat'],
  ['Quéffelec', 'M. Q u é f f e l e c'],
])('%s is found in « %s »', (term, text) => {
  expect(findInText(text, withLettersApart([term]), { asTyped: true })).toHaveLength(1);
});
