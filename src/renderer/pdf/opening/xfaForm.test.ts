/*
 * Fills in XFA forms with the real engine and checks what the saved files still hold: answers,
 * passwords, permissions and original bytes. Each test goes through `open`, which lays a form out,
 * finds its controls by field name and offers `fill`, which stores answers by the controls' data
 * ids and returns the saved file. Those bytes are then opened again, read by qpdf or compared with
 * the original, while the last test looks only at the controls as they are laid out.
 */
import '../../../../test/engineInNode';
import { expect, onTestFinished, test } from 'vitest';
import { XFA_PACKETS, xfaForm } from '../../../../test/fixtures/xfaForm';
import { pdfReaders } from '../../../../test/pdfReaders';
import type { LaidOut } from '../../../core/forms/xfa/layout';
import { withoutOldAnswers } from '../../../core/forms/xfa/withoutOldAnswers';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { encryptPdf } from '../../../core/protection/encryptDocument';
import { keptEncryption } from '../../../core/protection/keptEncryption';
import { openXfaForm } from './xfaForm';

/**
 * The name mixes letters beyond Latin-1, characters that XML must escape and one that takes two
 * UTF-16 units; the note has a line break.
 */
const ANSWERS = {
  nom: 'Łódź <&> 😀',
  date: '2027-03-05',
  accord: '1',
  ville: 'Lyon',
  note: 'a\nb',
  Madame: 'M',
  fin: 'x',
};

async function open(pdf: Uint8Array, password = '') {
  const form = await openXfaForm(pdf, password);
  if (!form) throw new Error('no XFA form');
  onTestFinished(form.destroy);
  const controls = new Map<string, Record<string, unknown>>();
  // An element with a `dataId` but no `xfaName` takes the name of its nearest ancestor that has
  // one. Of several controls with one name, the last in the layout stays.
  function find({ attributes, children }: LaidOut, field = '') {
    const name = String(attributes?.xfaName ?? field);
    if (attributes?.dataId) controls.set(name, attributes);
    for (const child of children ?? []) if (child) find(child, name);
  }
  for (const { layout } of form.pages) find(layout);
  return {
    shown: (name: string) => controls.get(name)?.value ?? controls.get(name)?.textContent,
    isTicked: (name: string) => !!controls.get(name)?.checked,
    control: (name: string) => controls.get(name),
    async fill(answers: Partial<typeof ANSWERS>) {
      for (const [name, value] of Object.entries(answers))
        form.pdf.annotationStorage.setValue(String(controls.get(name)?.dataId), { value });
      // Taken from the file as it was before filling, so that the saved one can get the same
      // encryption back.
      const security = await keptEncryption(pdf, password);
      return withoutOldAnswers(await form.pdf.saveDocument(), password, { security, passwords: [password] });
    },
  };
}

const { datasets: _, ...withoutData } = XFA_PACKETS;

test.each([
  ['in parts', xfaForm(true)],
  ['in one stream', xfaForm(false)],
  ['in one stream without data', xfaForm(false, { packets: withoutData })],
])('every answer of a form %s is there again, after a second filling too', async (_, pdf) => {
  const filled = await (await open(pdf)).fill(ANSWERS);
  // Only the name is given this time, so the date and the note expected below must have survived
  // from the first filling.
  const twice = await (await open(filled)).fill({ nom: 'Ada' });
  const { shown, isTicked } = await open(twice);
  expect(['nom', 'date', 'note', 'fin'].map(shown)).toEqual(['Ada', '05/03/2027', 'a\nb', 'x']);
  // The value M, though set through the control Madame, has to tick Monsieur and leave Madame
  // clear.
  expect(['accord', 'Madame', 'Monsieur'].map(isTicked)).toEqual([true, false, true]);
});

const RIGHTS = '/Perms<</UR3<</Type/Sig>>>>';

test.each([
  ['AES-256', ''],
  ['AES-128', RIGHTS],
  ['RC4-128', ''],
  ['RC4-40', RIGHTS],
  ['AES-256', RIGHTS],
] as const)('a form protected with %s keeps both passwords and its rights %s', async (algorithm, more) => {
  const permissions = { ...ALL_PERMISSIONS, copying: false };
  const security = { userPassword: 'lire', ownerPassword: 'droits', permissions, algorithm };
  const pdf = await encryptPdf(xfaForm(false, { more }), security);
  const filled = await (await open(pdf, 'lire')).fill(ANSWERS);
  // The form was filled in with the user password alone, yet the owner's must still open it and
  // qpdf must report the same encryption for both.
  for (const password of ['lire', 'droits']) {
    const [before, after] = [pdf, filled].map(file => pdfReaders(file, password).qpdf('--show-encryption'));
    expect(after).toBe(before);
    expect((await open(filled, password)).shown('nom')).toBe(ANSWERS.nom);
  }
});

test('a form that others vouch for stays as it was, with an update; any other forgets its old answers', async () => {
  const [vouched, plain] = [xfaForm(true, { more: RIGHTS }), xfaForm(true)];
  const [kept, anew] = [await (await open(vouched)).fill(ANSWERS), await (await open(plain)).fill(ANSWERS)];
  // The original has to be an exact prefix of the result: a signature over those bytes would no
  // longer hold if one of them changed.
  expect(Buffer.from(kept).subarray(0, vouched.length).equals(vouched)).toBe(true);
  // Finding the old answer in the plain file first proves that it can be found as bytes at all;
  // otherwise its absence afterwards would mean nothing.
  expect([plain, anew].map(file => Buffer.from(file).includes('Zo'))).toEqual([true, false]);
});

test('what a form would not keep can’t be typed, nor what its author has locked; numbers have their comma', async () => {
  // `more` ends the field's opening tag and opens its bind element, which the helper closes: for
  // `somme` that gives h="8mm"><bind></bind>.
  const field = (name: string, ui: string, more: string) =>
    `<field name="${name}" w="50mm" h="8mm"${more}</bind><ui><${ui}/></ui></field>`;
  const template =
    '<template xmlns="http://www.xfa.org/schema/xfa-template/3.3/"><subform name="f" layout="tb"><pageSet><pageArea>' +
    '<contentArea w="210mm" h="297mm"/><medium stock="a4" short="210mm" long="297mm"/></pageArea></pageSet>' +
    field('libre', 'textEdit', '><bind match="none">') +
    field('fixe', 'textEdit', ' access="readOnly"><bind>') +
    field('somme', 'numericEdit', '><bind>') +
    '</subform></template>';
  const datasets = XFA_PACKETS.datasets.replace(/<demande>.*<.demande>/, '<f><somme>1250.5</somme></f>');
  const { control } = await open(xfaForm(true, { packets: { ...XFA_PACKETS, template, datasets } }));
  expect([control('libre'), control('fixe'), control('somme')]).toMatchObject([
    { readOnly: true, title: 'Le formulaire ne garde pas cette réponse.' },
    { readOnly: true },
    { value: '1250,5', 'data-kind': 'number' },
  ]);
  // `toMatchObject` passes over properties that it isn't given, so the absence of this one needs a
  // check of its own.
  expect(control('somme')).not.toHaveProperty('readOnly');
});
