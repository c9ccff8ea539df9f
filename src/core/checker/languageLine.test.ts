import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { openPdf } from '../pdf/openPdf';
import { languageLine } from './languageLine';

const FRENCH =
  'Le maire informe les habitants que la rue est en travaux du 3 au 28 mars. Vous pouvez nous joindre à la mairie. ';
const ENGLISH =
  'The road will be closed from the third to the end of the month. You can call us at the town hall for this work. ';

test.each([
  ['en-US', FRENCH, 'warning', 'fr-FR'],
  ['', FRENCH, 'fail', 'fr-FR'],
  ['en-US', ENGLISH, 'ok', undefined],
  // Of a Breton text with some French ones nothing is said.
  ['br', FRENCH, 'ok', undefined],
  ['de-DE', FRENCH + ENGLISH, 'ok', undefined],
  ['', 'Annexe', 'fail', undefined],
])('declared as “%s”: %s', async (lang, text, status, language) => {
  const pdf = handmade('A', {
    catalog: `/Lang(${lang})`,
    Atext: `<<>> stream BT /F 4 Tf 5 150 Td (${text}) Tj 0 -9 Td (${text}) Tj ET`,
  });
  const found = languageLine(await openPdf(pdf));
  expect([found.status, found.language]).toEqual([status, language]);
});
