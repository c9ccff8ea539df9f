import { expect, test } from 'vitest';
import { handmade, link } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { findBroken } from '../findBroken';
import { inspect } from '../inspection/inspection';
import { settleAsAccessible } from './declareAccessible';

test('what nobody sees of another program’s tags is set right with the declaration', async () => {
  const doc = await openPdf(
    handmade('A', {
      catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @root',
      root: '<</Type/StructTreeRoot/K[<</S/Note/Pg @A/K 0>><</S/Note/Pg @A/K 1/ID(a)>><</S/Note/Pg @A/K 2/ID(a)>>]>>',
      Atext:
        '<<>> stream /Note<</MCID 0>>BDC 0 0 9 9 re f EMC /Note<</MCID 1>>BDC 0 0 9 9 re f EMC /Note<</MCID 2>>BDC 0 0 9 9 re f EMC',
      A: '/Annots[@web]/Tabs/R',
      web: link('/Contents(Mairie)'),
    }),
  );
  const broken = () => findBroken(inspect(doc), 'UA-1').flatMap(({ line }) => (/notes|tabs/.test(line) ? line : []));
  expect(broken()).toEqual(['notes', 'tabs']);
  await settleAsAccessible(doc);
  expect(broken()).toEqual([]);
});
