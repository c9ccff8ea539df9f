import { expect, test } from 'vitest';
import { nameShown } from './formWidget';

test.each([
  ['form1[0].page1[0].txtNoms[0]', '', 'txtNoms'],
  ['form1[0].page1[0].txtNoms[2]', '', 'txtNoms 3'],
  ['form1[0].page1[0].txtNoms[0]', 'Nom de naissance', 'Nom de naissance'],
  ['lot.prix', '', 'lot.prix'],
])('The field %s with the tooltip "%s" is called "%s"', (name, tooltip, shown) => {
  expect(nameShown({ name, tooltip })).toBe(shown);
});
