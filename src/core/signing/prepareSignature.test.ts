import { expect, test } from 'vitest';
import { handmade, widget } from '../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../test/pdfReaders';
import { openPdf } from '../pdf/openPdf';
import { latin1 } from '../pdf/strings';
import { findBroken } from '../standards/findBroken';
import { inspect } from '../standards/inspection/inspection';
import { prepareSignature, type Signer } from './prepareSignature';
import type { SignatureRequest } from './request';
import { fillContents, signedPieces } from './signatureDictionary';
import { signatureTargets } from './signatureTargets';

const signer: Signer = { name: 'Élodie Martin', email: 'e@mairie.example', date: new Date(), reserved: 64 };

/** The file with a signature that says nothing. */
async function signed(pdf: Uint8Array, request: Omit<SignatureRequest, 'pdf'> = {}) {
  const prepared = await prepareSignature({ pdf, ...request }, signer);
  const open = signedPieces(prepared).reduce((sum, piece) => sum + piece.length, 0);
  fillContents(prepared, Uint8Array.of(0x30, 0));
  const bytes = Buffer.concat([prepared.file, prepared.update]);
  // All but the signature itself, with its brackets.
  expect(bytes.length - open).toBe(2 * signer.reserved + 2);
  return bytes;
}

const sig = (name: string, entries = '') => widget(`/FT/Sig/T(${name})${entries}`);
const text = (name: string, entries = '') => widget(`/FT/Tx/T(${name})${entries}`);

/** A form whose lists are objects of their own, or stand where they are used. */
const form = (fields: Record<string, string>, apart: boolean) => {
  const roots = Object.keys(fields).filter(name => !fields[name]?.includes('/Parent'));
  const list = `[@${roots.join(' @')}]`;
  return handmade('A', {
    list,
    widgets: list,
    form: `<</Fields ${apart ? '@list' : list}>>`,
    catalog: `/AcroForm ${apart ? '@form' : `<</Fields ${list}>>`}`,
    A: `/Annots ${apart ? '@widgets' : list}`,
    ...fields,
  });
};

test('a signature that isn’t seen has a picture too, as the first archives ask', async () => {
  const doc = await openPdf(await signed(handmade('A')));
  expect(findBroken(inspect(doc), 'A-1b').map(({ clause }) => clause)).not.toContain('6.9');
});

test.each([
  ['objects of their own', true],
  ['parts of others', false],
])(
  'a signature joins the form and the page whose lists are %s; the file itself stays as it was',
  async (_lists, apart) => {
    const pdf = form({ a: sig('Signature1'), b: '<</T(Signature2)/Kids[@c]>>', c: text('c', '/Parent @b') }, apart);
    const first = await signed(pdf, { reason: 'J’approuve', visible: { page: 0, rect: [10, 10, 110, 60] } });
    expect(first.subarray(0, pdf.length)).toEqual(Buffer.from(pdf));
    const second = await signed(first);
    expect(second.subarray(0, first.length)).toEqual(first);

    const { acroform, pages } = JSON.parse(
      pdfReaders(second).qpdf('--json', '--json-key=acroform', '--json-key=pages'),
    );
    const names = acroform.fields.map(({ fullname }: { fullname: string }) => fullname);
    expect(names).toEqual(['Signature1', 'Signature3', 'Signature4']);
    expect(pages).toHaveLength(1);
    await expect(signatureTargets(second)).resolves.toMatchObject({ signatures: 2, fields: [{ name: 'Signature1' }] });
  },
);

test('a field that stands where a list should be is still there beside the signature', async () => {
  const pdf = handmade('A', { a: text('prix'), A: '/Annots @a', catalog: '/AcroForm<</Fields @a>>' });
  const update = pdfReaders(await signed(pdf)).qpdf('--json', '--json-key=acroform');
  const names = JSON.parse(update).acroform.fields.map(({ fullname }: { fullname: string }) => fullname);
  expect(names).toEqual(['prix', 'Signature1']);
});

test('who signs the field meant for it locks what its author wanted locked', async () => {
  const lock = '/Lock<</Type/SigFieldLock/Action/Include/Fields[(prix)]>>';
  const pdf = form({ a: sig('Maire', lock), b: text('prix'), c: text('avis') }, true);
  const bytes = await signed(pdf, { visible: { field: 'Maire' } });
  const update = latin1(bytes.subarray(pdf.length));
  expect(update.split('endobj').filter(object => /\/Ff 1\b/.test(object))).toEqual([expect.stringContaining('prix')]);
  expect(update).toMatch(/\/FieldMDP \/Data \d+ 0 R .*\/Action \/Include \/Fields \[\(prix\)\]/);
  await expect(signed(bytes, { visible: { field: 'Maire' } })).rejects.toThrow(
    '« Maire » est introuvable ou déjà signé',
  );
});

test('a certified document says what may still be done', async () => {
  const pdf = form({ a: sig('Maire') }, false);
  const open = await signed(pdf, { certify: 2 });
  await expect(signatureTargets(open)).resolves.toMatchObject({ certification: 2, signatures: 1 });
  await expect(signed(open, { visible: { page: 0, rect: [0, 0, 50, 50] } })).rejects.toThrow('signez dans un champ');
  await expect(signed(open, { certify: 1 })).rejects.toThrow('la première signature');
  await expect(signatureTargets(await signed(open, { visible: { field: 'Maire' } }))).resolves.toMatchObject({
    signatures: 2,
  });
  await expect(signed(await signed(pdf, { certify: 1 }))).rejects.toThrow('sans aucune modification');
});

test('a damaged file is written anew, unless that would cost it a signature; a protected one is refused', async () => {
  const damaged = (pdf: Uint8Array) => Buffer.from(latin1(pdf).replace(/\d+\n%%EOF\n$/, '7\n%%EOF\n'), 'latin1');
  const pdf = handmade('A');
  // Some write the catalogue where a reference to it should be.
  const pages = /\/Pages +\d+ 0 R/.exec(latin1(pdf))?.[0];
  const rootless = Buffer.from(latin1(pdf).replace(/\/Root +\d+ 0 R/, `/Root<<${pages}>>`), 'latin1');
  for (const file of [damaged(pdf), rootless]) expect(pdfReaders(await signed(file)).pages()).toEqual(['A']);
  await expect(signed(damaged(await signed(pdf)))).rejects.toThrow('endommagé');
  for (const password of ['', 'secret'])
    await expect(signed(protectedByQpdf(pdf, password, ['256']))).rejects.toThrow('PDF protégé');
});
