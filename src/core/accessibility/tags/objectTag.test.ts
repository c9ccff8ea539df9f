import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { atOnce } from '../../pdf/steps';
import { markOf, objectTag } from './objectTag';

test('the mark around an operation leads to its element', async () => {
  const { doc } = await opened(
    handmade('A1 A2', {
      A1: '/Resources<</Properties<</Logo<</MCID 7>>>>>>',
      A1text:
        '<<>> stream q /Mine/Logo BDC /Span BMC /a Do EMC EMC /b Do /P<</MCID 1>>BDC /Artifact BMC /c Do EMC /d Do EMC Q',
      catalog: '/StructTreeRoot @root',
      root: '<</K[@section]/RoleMap<</Mine/Own/Own/Figure/Figure/Span/A/B/B/A>>>>',
      section: '<</S/Sect/Pg @A1/K[@other @logo @logo @section]>>',
      other: '<</S/P/Pg @A2/Alt(autre page)/K[7<</Type/MCR/Pg @A1/MCID 7/Stm @A1text>>]>>',
      logo: '<</S/Mine/Alt()/ActualText(Mairie)/K[<</Type/MCR/MCID 7>><</S/A/K 1>>]>>',
    }),
  );
  const page = doc.getPage(0);
  // The ranks of what draws a, b, c and d.
  expect([3, 6, 9, 11].map(operation => markOf(page, operation))).toEqual([7, undefined, 'artifact', 1]);
  const tags = [7, 1, 5].map(mcid => atOnce(objectTag(doc, page, mcid)));
  expect(tags).toEqual([
    { role: 'Mine', standard: 'Figure', actualText: 'Mairie' },
    { role: 'A', standard: 'A' },
    undefined,
  ]);
});
