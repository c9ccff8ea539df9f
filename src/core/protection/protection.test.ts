import { describe, expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { richPdf } from '../../../test/fixtures/richPdf';
import { openDocument } from '../../../test/openDocument';
import { pdfReaders, protectedByQpdf } from '../../../test/pdfReaders';
import { readAttachments } from '../attachments/readAttachments';
import { rewritePdf } from '../forms/rewritePdf';
import { type EncryptionInfo, readEncryption } from '../pdf/encryption/encryptionInfo';
import { isOwnerPassword, isUserPassword, unlockWith } from '../pdf/encryption/passwords';
import {
  ALL_PERMISSIONS,
  deniedRightsText,
  isRestricted,
  permissionBits,
  permissionsOf,
  rightsFromBits,
} from '../pdf/encryption/permissions';
import { forWeb } from '../pdf/linearizePdf';
import { openPdf } from '../pdf/openPdf';
import { latin1, latin1Bytes } from '../pdf/strings';
import { encryptDocument, encryptPdf } from './encryptDocument';
import { keptEncryption } from './keptEncryption';
import { protectPdf } from './protectPdf';
import { type DocumentSecurity, isProtected, type KeptEncryption } from './security';

const SECURITY: DocumentSecurity = { userPassword: 'user', ownerPassword: 'owner', permissions: ALL_PERMISSIONS };
const protectionOf = (pdf: Uint8Array, password: string) => pdfReaders(pdf, password).qpdf('--show-encryption');
const infoOf = async (pdf: Uint8Array) => (await readEncryption(pdf)) as EncryptionInfo;
/** Encryption may raise the version. */
const withoutVersion = ({ metadata, ...rest }: ReturnType<ReturnType<typeof pdfReaders>['carries']>) => ({
  ...rest,
  metadata: metadata.filter(line => !/^\/(Extensions|Version)/.test(line)),
});

describe('a new protection', () => {
  test.each([
    // What stays readable in the file: the title, the metadata, a page, an attachment.
    ['AES-256', 'all', 'R = 6', ''],
    ['AES-128', 'all', 'R = 4', ''],
    ['RC4-128', 'all', 'R = 3', ''],
    ['RC4-40', 'all', 'R = 2', ''],
    ['AES-128', 'allButMetadata', 'R = 4', 'factur-x'],
    ['RC4-128', 'allButMetadata', 'R = 6', 'factur-x'],
    ['RC4-40', 'attachments', 'R = 6', '(Writer) factur-x (A1)'],
    ['AES-128', 'attachments', 'R = 4', '(Writer) factur-x (A1)'],
  ] as const)(
    '%s of %s opens elsewhere with both passwords, and hides the rest',
    async (algorithm, scope, revision, readable) => {
      const file = richPdf('A', { invoice: '<</Type/EmbeddedFile>> stream <facture>' });
      const { extras, save } = await opened(file);
      const security = { ...SECURITY, algorithm, scope, permissions: { ...ALL_PERMISSIONS, copying: false } };

      for (const pdfVersion of ['1.4', '1.7']) {
        const { bytes, has, pages } = await save(undefined, { security, info: { ...extras.info, pdfVersion } });
        expect(withoutVersion(has)).toEqual(withoutVersion(pdfReaders(file).carries()));
        expect(pages()[0]).toContain('A1');
        expect(protectionOf(bytes, 'owner')).toMatch(
          new RegExp(`${revision}[^]*is owner password[^]*any purpose: not allowed`),
        );
        expect(() => protectionOf(bytes, 'wrong')).toThrow();
        expect(readAttachments(await openPdf(bytes, 'user')).map(({ bytes }) => latin1(bytes))).toEqual(['<facture>']);
        const found = ['(Writer)', 'factur-x', '(A1)', '<facture>'].filter(word => latin1(bytes).includes(word));
        if (pdfVersion === '1.4') expect(found.join(' ')).toBe(readable);
      }
    },
  );

  test.each(['AES-256', 'AES-128'] as const)('large streams are whole with %s, wherever they end', async algorithm => {
    // The system's own AES gets them in pieces of 256 KB.
    const sizes = [-1, 0, 1, 2 ** 18].map(more => 2 ** 18 + more);
    for (const size of sizes) {
      const text = 'texte '.repeat(size / 6 + 1).slice(0, size);
      const bytes = await encryptPdf(richPdf('A', { invoice: `<<>> stream ${text}` }), { ...SECURITY, algorithm });
      expect(pdfReaders(bytes, 'user').qpdf('--show-attachment=facture.xml') === text).toBe(true);
    }
  });

  test.each([
    { algorithm: 'AES-256', isForWeb: true },
    { algorithm: 'AES-128', isForWeb: false },
    { algorithm: 'RC4-128', isForWeb: false, userPassword: '' },
  ] as const)(
    'who has it made opens it without a password, which both stay valid: %j',
    async ({ isForWeb, ...choice }) => {
      const permissions = { ...ALL_PERMISSIONS, copying: false };
      const { bytes, password = '' } = await protectPdf(
        richPdf('A'),
        { ...SECURITY, permissions, ...choice },
        isForWeb,
      );
      const kept = await keptEncryption(bytes, password);
      const saved = await encryptDocument(await openPdf(bytes, password), kept as DocumentSecurity);
      for (const known of ['user', 'owner'].filter(word => word !== 'user' || !('userPassword' in choice)))
        expect(protectionOf(saved, known)).toMatch(new RegExp(`is ${known} password[^]*any purpose: not allowed`));
      const online = await forWeb(saved, { passwords: [password] });
      expect(!online.notForWeb).toBe(choice.algorithm === 'AES-256');
      expect(pdfReaders(online.bytes, 'owner').carries().pages).toHaveLength(2);

      const other = await protectPdf(richPdf('A'), SECURITY, false);
      await expect(openPdf(other.bytes, password)).rejects.toThrow('incorrect');
    },
  );

  test('attachments that do not name their type are hidden too, and are not copied without their password', async () => {
    const bytes = await encryptPdf(richPdf('A', { invoice: '<<>> stream <facture>' }), {
      ...SECURITY,
      scope: 'attachments',
    });
    expect(latin1(bytes)).not.toContain('<facture>');
    const { docs, build } = await openDocument([bytes]);
    expect(() => readAttachments(docs[0] as never)).toThrow('mot de passe');
    await expect(build()).rejects.toMatchObject({ name: 'PasswordError', sourceId: 's1' });

    const saved = (await build(undefined, {}, { passwords: new Map([['s1', 'user']]) })).bytes;
    expect(protectionOf(saved, 'owner')).toBe(protectionOf(bytes, 'owner'));
    expect(pdfReaders(saved, 'user').qpdf('--show-attachment=facture.xml')).toBe('<facture>');
  });

  test.each(['AES-256', 'AES-128'] as const)('a password with ², € and œ works elsewhere with %s', async algorithm => {
    const bytes = await encryptPdf(richPdf(), {
      ...SECURITY,
      ownerPassword: '',
      userPassword: 'm² 5€ œe\u0301',
      algorithm,
    });
    expect(protectionOf(bytes, 'm² 5€ œé')).toContain('is owner password');
    expect(await isUserPassword(await infoOf(bytes), 'm² 5€ œe\u0301')).toBe(true);
  });

  test('a password that other programs could not type is refused', async () => {
    await expect(encryptPdf(richPdf(), { ...SECURITY, userPassword: '密', algorithm: 'AES-128' })).rejects.toThrow(
      'AES 256',
    );
  });

  test.each([
    [{ userPassword: '' }, false],
    [{ userPassword: '', permissions: { ...ALL_PERMISSIONS, accessibility: false } }, true],
    [{}, true],
  ])('%j protects: %s', (changes, protects) => {
    expect(isProtected({ ...SECURITY, ...changes })).toBe(protects);
  });
});

describe('the protection that a file came with', () => {
  test.each([
    ['user', 'user', '40', '--print=n'],
    ['user', 'owner', '128', '--use-aes=n', '--assemble=n', '--print=low'],
    ['', '', '128', '--use-aes=y', '--cleartext-metadata'],
    ['user', 'user', '256', '--force-R5', '--form=n'],
    ['user', 'owner', '256', '--extract=n'],
  ])('stays as it is, with both passwords (%j opened with %j, %s %s)', async (user, typed, ...options) => {
    const file = protectedByQpdf(richPdf(), user, options);
    const { bytes } = await (await openDocument([file], typed)).build();
    for (const password of [user, 'owner']) expect(protectionOf(bytes, password)).toBe(protectionOf(file, password));
    expect(pdfReaders(bytes, user).carries()).toEqual(pdfReaders(file, user).carries());
  });

  test.each([
    ['the pages', /\/StmF ?\/StdCF/, '/StmF/Identity'],
    ['the texts', /\/StrF ?\/StdCF/, ''],
    ['everything', /\/CFM ?\/AESV3/, '/CFM/None'],
    ['everything, by its name,', /\/StdCF/g, '/__proto__'],
  ])('locks %s too, which the file left open behind its password', async (_what, entry, left) => {
    const file = richPdf('A');
    const { kept, ...settings } = (await keptEncryption(await encryptPdf(file, SECURITY), 'user')) as DocumentSecurity;
    const dictionary = kept?.dictionary.replace(entry, left) ?? '';
    const lying = { ...settings, kept: { ...(kept as KeptEncryption), dictionary } };
    const open = await encryptDocument(await openPdf(file), lying, { version: '1.4' });
    const { bytes } = await rewritePdf(open, 'user', async () => undefined);
    expect(['(Writer)', '(A1)', 'factur-x'].filter(word => latin1(bytes).includes(word))).toEqual([]);
    expect(pdfReaders(bytes, 'owner').qpdf('--show-encryption')).toContain('is owner password');
  });

  test('is not carried on when it refers to more than any memory holds', async () => {
    const level = (number: number) => `${number} 0 obj [${`${number + 1} 0 R `.repeat(10)}] endobj\n`;
    const file = latin1Bytes(`%PDF-1.7
      1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj 2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj
      3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>> endobj
      4 0 obj <</Filter/Standard/V 4/CF<</C<</CFM/AESV2>>>>/EFF/C/More 10 0 R>> endobj
      ${Array.from({ length: 30 }, (_, index) => level(10 + index)).join('')}
      trailer <</Root 1 0 R/Encrypt 4 0 R>>`);
    await expect(keptEncryption(file)).rejects.toThrow('son chiffrement est illisible');
  });

  test('ends with any change of its settings', async () => {
    const { extras, build } = await openDocument(
      [protectedByQpdf(richPdf(), 'user', ['256', '--assemble=n'])],
      'owner',
    );
    const { bytes } = await build(undefined, {
      security: { ...(extras.security as DocumentSecurity), userPassword: 'new' },
    });
    expect(protectionOf(bytes, 'new')).toContain('assembly: not allowed');
    expect(() => protectionOf(bytes, 'user')).toThrow();
  });
});

test.each([
  // The bytes that a writer has made of "m²€", and the text that gives them in the rendering engine.
  ['6db2a0', '128', 'm\xb2\xa0'],
  ['6dc2b2e282ac', '128', 'm\xc2\xb2\xe2\x82\xac'],
  ['6dc2b2e282ac', '256', 'm²€'],
  ['6d32e282ac', '256', 'm2€'],
])('a password stored as %s with %s bits is recognised', async (hex, bits, forEngine) => {
  const file = pdfReaders(richPdf()).qpdf(
    '--allow-weak-crypto',
    '--password-mode=hex-bytes',
    '--encrypt',
    hex,
    '6f',
    bits,
    '--',
    '-',
  );
  const info = await infoOf(Buffer.from(file, 'latin1'));
  expect(unlockWith(info, 'm²€')).toMatchObject({ isOwner: false, forEngine });
  const verdicts = [
    isOwnerPassword(info, 'o'),
    isUserPassword(info, 'o'),
    isOwnerPassword(info, 'm²€'),
    isUserPassword(info, ''),
  ];
  expect(await Promise.all(verdicts)).toEqual([true, false, false, false]);
});

test.each([
  [-4, 3, ''],
  [-3904, 3, 'L’auteur interdit : modification, impression, copie, commentaires et remplissage des formulaires.'],
  [-4 & ~2048 & ~1024, 3, 'L’auteur interdit : assemblage des pages. Impression en basse résolution seulement.'],
  [-4 & ~2048 & ~1024, 2, ''],
  [-4 & ~32, 3, 'L’auteur interdit : commentaires.'],
  [-4 & ~32, 2, 'L’auteur interdit : commentaires et remplissage des formulaires.'],
])('the bits %i in revision %i say %j', (bits, revision, sentence) => {
  const rights = rightsFromBits(bits, revision);
  expect([deniedRightsText(rights), isRestricted(rights)]).toEqual([sentence, sentence !== '']);
  expect(rightsFromBits(permissionBits(permissionsOf(rights)))).toEqual(rights);
});
