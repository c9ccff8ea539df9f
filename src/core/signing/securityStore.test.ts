import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { entryAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import { latin1, latin1Bytes } from '../pdf/strings';
import { addToSecurityStore, readSecurityStore } from './securityStore';

test('what another program has stored stays, and nothing is stored twice', async () => {
  const pdf = handmade('A', {
    catalog: '/DSS @store',
    store: '<</VRI<</AB<</Cert[@known]>>>>/Certs[@known 5]/CRLs 7>>',
    known: '<<>> stream known',
  });
  const [known, added, answer] = ['known', 'new', 'yes'].map(latin1Bytes) as [Uint8Array, Uint8Array, Uint8Array];
  const once = await addToSecurityStore(pdf, { certificates: [known, added], ocsps: [answer], crls: [] });
  const twice = await addToSecurityStore(once, { certificates: [added], ocsps: [answer], crls: [added] });
  const { catalog, context } = await openPdf(twice);
  const store = context.lookup(entryAt(catalog, 'DSS'));
  expect(String(store)).toContain('/VRI');
  const { certificates, ocsps, crls } = readSecurityStore(await openPdf(twice));
  expect([certificates, ocsps, crls].map(list => list.map(latin1))).toEqual([['known', 'new'], ['yes'], ['new']]);
});
