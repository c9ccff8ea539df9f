import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { issue } from '../../../../test/fixtures/authority';
import { provider, trustedList } from '../../../../test/fixtures/trustedLists';
import { startServer } from '../../../../test/localServer';
import { temporaryFolder } from '../../../../test/temporaryFolder';
import { jsonFile } from '../../jsonFile';
import type { Edition } from './edition';
import { eutlStore } from './eutlStore';
import { readTrustedLists } from './readTrustedLists';

const authority = (name: string) => issue(name, { isAuthority: true });
const [commission, state, stranger, post] = [
  authority('Commission'),
  authority('State'),
  authority('Stranger'),
  authority('Post'),
];
const YEAR_MS = 365 * 86_400_000;

/** Each file under its name; others are missing. */
async function publish(files: Record<string, string | Uint8Array>) {
  const { address } = await startServer(({ url = '' }, response) => {
    const file = files[url.slice(1)];
    response.writeHead(file === undefined ? 404 : 200).end(file);
  });
  const pointersTo = (...countries: string[]) =>
    countries.map(country => ({ country, url: `${address}/${country}`, signer: state }));
  const read = (known: readonly Edition[] = []) =>
    readTrustedLists(`${address}/EU`, [commission.certificate.der], known);
  return { address, pointersTo, read };
}

const oneByteLater = (text: string) => text.replace('/Svcstatus/withdrawn', '/Svcstatus/withdrawm');

test('only lists that their own states have signed are read', async () => {
  const list = (signer = state) => trustedList(signer, { providers: provider(post) });
  const files: Record<string, string | Uint8Array> = {
    AT: list(),
    BE: oneByteLater(trustedList(state, { providers: provider(post) + provider(stranger, { status: 'withdrawn' }) })),
    CY: list(stranger),
    DE: randomBytes(6 << 20),
    // An honest list inside another one, which nobody has signed.
    EE: list().replace('<TrustServiceProviderList>', `$&${provider(stranger)}`),
    FI: trustedList(state, { providers: provider(post), type: 'EUlistofthelists' }),
    // To check it would take hours.
    GR: list().replace('</Signature>', `<Object>${'<a/>'.repeat(200_000)}</Object>$&`),
  };
  const { pointersTo, read } = await publish(files);
  files.EU = trustedList(commission, { pointers: pointersTo('AT', 'BE', 'CY', 'DE', 'EE', 'FI', 'FR', 'GR', 'EU') });
  const { authorities, countries, failed } = await read();
  expect([countries, failed]).toEqual([['AT'], ['BE', 'CY', 'DE', 'EE', 'FI', 'FR', 'GR']]);
  expect(authorities).toEqual([
    {
      der: Buffer.from(post.certificate.der).toString('base64'),
      service: 'Signatures',
      provider: 'Post',
      country: 'AT',
      kind: 'CA/QC',
    },
  ]);
});

test('what a list says of its authorities', async () => {
  const files: Record<string, string> = {
    AT: trustedList(state, {
      providers: [
        provider(authority('1'), { names: { de: 'Die Post', en: 'Post &amp; Sons' }, history: 'withdrawn' }),
        provider(authority('2'), { names: { fr: 'La Poste' }, type: 'TSA/QTST' }),
        provider(authority('3'), { status: 'withdrawn', history: 'granted' }),
        provider(authority('4'), { type: 'CA/PKC' }),
      ].join(''),
    }),
  };
  const { pointersTo, read } = await publish(files);
  const forReading = pointersTo('AT.pdf').map(pointer => ({ ...pointer, mime: 'application/pdf' }));
  files.EU = trustedList(commission, { pointers: [...pointersTo('AT', 'AT'), ...forReading] });
  const { authorities, countries } = await read();
  expect(countries).toEqual(['AT']);
  expect(authorities.map(({ provider, kind }) => [provider, kind])).toEqual([
    ['Post & Sons', 'CA/QC'],
    ['La Poste', 'TSA/QTST'],
  ]);
});

const NOT_THEIRS = 'la liste reçue n’est pas signée par la Commission européenne, et n’est pas utilisée';
const OLD = 'la liste reçue est périmée, et n’est pas utilisée';

test.each<[string, (pointers: Parameters<typeof trustedList>[1]) => string | Uint8Array, string]>([
  ['changed by one byte', facts => trustedList(commission, facts).replace('>AT<', '>FR<'), NOT_THEIRS],
  ['signed by a stranger', facts => trustedList(stranger, facts), NOT_THEIRS],
  [
    'without a signature',
    facts => trustedList(commission, facts).replace(/<Signature.*<\/Signature>/s, ''),
    NOT_THEIRS,
  ],
  ['of something else', () => randomBytes(6 << 20), NOT_THEIRS],
  ['of another kind', facts => trustedList(commission, { ...facts, type: 'AdESlistofthelists' }), OLD],
  ['older than the one known', facts => trustedList(commission, { ...facts, number: 3 }), OLD],
  ['from last year', facts => trustedList(commission, { ...facts, nextUpdate: new Date(Date.now() - YEAR_MS) }), OLD],
])('no list of lists %s', async (_case, make, message) => {
  const files: Record<string, string | Uint8Array> = { AT: trustedList(state, { providers: provider(post) }) };
  const { pointersTo, read } = await publish(files);
  files.EU = make({ pointers: pointersTo('AT') });
  await expect(read([{ country: 'EU', number: 4, nextUpdate: 0 }])).rejects.toThrow(message);
});

test('the Commission changes its signers by lists that the former ones have signed', async () => {
  const [second, third] = [authority('Second'), authority('Third')];
  const files: Record<string, string> = { AT: trustedList(state, { providers: provider(post) }) };
  const { address, pointersTo, read } = await publish(files);
  const naming = (signer: typeof post) => ({ pointers: [{ country: 'EU', url: `${address}/EU`, signer }] });
  files['1.xml'] = trustedList(commission, naming(second));
  files['2.xml'] = trustedList(second, naming(third));
  const changes = ['2.xml', '1.xml', 'notice.html'].map(name => `${address}/${name}`);
  files.EU = trustedList(third, { changes, pointers: pointersTo('AT') });
  expect((await read()).countries).toEqual(['AT']);
  // A program that is handed out later knows later signers.
  files['0.xml'] = trustedList(stranger, naming(commission));
  changes.splice(2, 0, `${address}/0.xml`);
  files.EU = trustedList(third, { changes, pointers: pointersTo('AT') });
  expect((await read()).countries).toEqual(['AT']);
  files['1.xml'] = trustedList(stranger, naming(second));
  await expect(read()).rejects.toThrow(NOT_THEIRS);
});

test('who can’t be read for a day stays known, and a failure changes nothing', async () => {
  const path = join(temporaryFolder(), 'liste-confiance-ue.json');
  const files: Record<string, string> = {};
  const { pointersTo, read } = await publish(files);
  const store = eutlStore(path, read);
  expect([store.due(), store.status()]).toMatchObject([true, { updatedAt: null, auto: true, count: 0 }]);

  files.AT = trustedList(state, { providers: provider(post) });
  files.BE = trustedList(state, { providers: provider(stranger) });
  files.EU = trustedList(commission, { pointers: pointersTo('AT', 'BE') });
  expect(await store.update()).toEqual({ count: 2, countries: 2, failed: [] });
  files.BE = 'Maintenance';
  expect(await store.update()).toEqual({ count: 2, countries: 1, failed: ['BE'] });
  files.AT = trustedList(state, { providers: provider(post), number: 4 });
  await expect(store.update()).rejects.toThrow('aucune autorité qualifiée lue (réseau ?)');
  expect([store.due(), store.status()]).toMatchObject([false, { count: 2, countries: 1, failed: ['BE'] }]);

  await expect(eutlStore(join(path, 'file.json'), read).update()).rejects.toThrow('« file.json »');
  store.setAuto(false);
  const stored = jsonFile(path).read() as object;
  jsonFile(path).write({ ...stored, updatedAt: '2020-01-01T00:00:00.000Z' });
  expect(store.due()).toBe(false);
  // Former versions believed any list.
  jsonFile(path).write({ ...stored, editions: undefined });
  expect(store.status()).toMatchObject({ updatedAt: null, auto: false, count: 0 });
});
