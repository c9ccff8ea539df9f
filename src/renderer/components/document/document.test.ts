import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { openFiles } from '../../../../test/engineInNode';
import { handmade } from '../../../../test/fixtures/handmade';
import { richPdf } from '../../../../test/fixtures/richPdf';
import { pdfReaders, protectedByQpdf } from '../../../../test/pdfReaders';
import { playWindow } from '../../../../test/playWindow';
import type { Pages } from '../../../core/document/pageList';
import { readPageLabels } from '../../../core/pages/storedPageLabels';
import { type EncryptionInfo, readEncryption } from '../../../core/pdf/encryption/encryptionInfo';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { toHex } from '../../../core/pdf/strings';
import { type DocumentSource, editableDoc } from '../../pdf/opening/source';
import { loadAttachments } from '../../state/attachments/attachments';
import { documentState, followNotice } from '../../state/document/document';
import { documentFeature } from './feature';

const reverse = (pages: Pages) => pages.toReversed();

async function play(...files: Uint8Array[]) {
  const played = playWindow([documentFeature]);
  const { app } = played;
  if (files.length) await openFiles(app, ...files);
  const state = () => app.get(documentState);
  const FLAGS = ['dirty', 'pristine', 'canUndo', 'canRedo', 'canRevert'] as const;
  return {
    ...played,
    doc: app.doc,
    state,
    source: () => state().sources[0] as DocumentSource,
    flags: () => FLAGS.filter(flag => state()[flag]).join(' '),
    order: () =>
      state()
        .pages.map(page => page.pageIndex)
        .join(''),
  };
}

test('opened, changed once and undone, it is clean', async () => {
  const bytes = handmade('A B');
  const { doc, flags, order, source } = await play(bytes);
  expect([flags(), source().bytes.length]).toEqual(['pristine', handmade('A B').length]);
  doc.update(pages => pages);
  expect(flags()).toBe('pristine');
  doc.update(reverse);
  expect([flags(), order()]).toEqual(['dirty canUndo canRevert', '10']);
  doc.undo();
  expect([flags(), order()]).toEqual(['pristine canRedo', '01']);
  doc.updateExtras(extras => extras);
  expect(flags()).toBe('dirty canUndo canRevert');
});

test('an undo that takes the protection back says so, and a redo that brings it again', async () => {
  const { app, doc, said } = await play(handmade('A B'));
  const security = { userPassword: 'lire', ownerPassword: '', permissions: ALL_PERMISSIONS };
  doc.updateExtras(extras => ({ ...extras, security }));
  doc.update(reverse);
  app.command('undo');
  expect(said()).toBe('');
  app.command('undo');
  expect(said()).toMatch(/^Protection retirée : le document sera enregistré sans mot de passe/);
  app.command('redo');
  expect(said()).toMatch(/^Protection appliquée/);
});

test('201 changes leave 200 undos, and the saved state can still be had', async () => {
  const { doc, flags, state } = await play(handmade('A B'));
  for (let count = 0; count < 201; count++) doc.update(reverse);
  let undos = 0;
  for (; state().canUndo; undos++) doc.undo();
  expect([undos, flags()]).toEqual([200, 'dirty canRedo canRevert']);
  doc.revertToSaved();
  expect(flags()).toBe('pristine canUndo');
  doc.undo();
  expect(flags()).toBe('dirty canRedo canRevert');
});

test('what is changed during a save stays unsaved, and the core hears of it', async () => {
  const { doc, state, core } = await play(handmade('A B'));
  const told = vi.spyOn(core as Required<typeof core>, 'setDirty');
  doc.update(reverse);
  const { snapshot } = state();
  doc.update(reverse);
  doc.markSaved({ name: 'b.pdf', location: '/b.pdf' }, snapshot);
  expect(told).toHaveBeenLastCalledWith(true, 'b.pdf', true, '/b.pdf');
  doc.undo();
  expect([state().dirty, state().pristine]).toEqual([false, false]);
});

test('several files, a recovery copy and changed bytes must be saved', async () => {
  const { doc, flags, state } = await play(richPdf(), handmade('B', { info: '/Title(Autre)' }));
  expect([flags(), state().file, state().pages.length, state().extras.info.title]).toEqual([
    'dirty',
    { name: 'Fusion.pdf', madeOf: '/0.pdf' },
    3,
    'Rapport',
  ]);
  await doc.open([{ name: 'a.pdf', bytes: handmade('A'), recovery: { key: 'copie-0001' } }]);
  expect(flags()).toBe('dirty');
  await doc.open([{ name: 'a.pdf', bytes: handmade('A') }], { modified: true });
  expect([flags(), doc.sources().length]).toEqual(['dirty', 1]);
});

test.each([2, 300])('the sizes of %d pages are those of their views, whatever the unit', async count => {
  const names = Array.from({ length: count }, (_, index) => `A${index}`).join(' ');
  const { source } = await play(handmade(names, { A1: '/CropBox[10 20 110 70]/Rotate -90/UserUnit 5' }));
  expect(source().sizes.slice(0, 2)).toEqual([
    { width: 300, height: 200, rotate: 0, view: [0, 0, 300, 200] },
    { width: 100, height: 50, rotate: 270, view: [10, 20, 110, 70], unit: 5 },
  ]);
});

describe('files that are added', () => {
  const added = { name: 'b.pdf', bytes: handmade('B') };
  const locked = () => ({ name: 'c.pdf', bytes: protectedByQpdf(handmade('C'), 'user', ['256']) });

  test('a failure says which it was, and leaves nothing open', async () => {
    const { doc, flags } = await play(handmade('A'));
    for (const opening of [doc.load, doc.open]) {
      await expect(opening([added, locked(), added])).rejects.toMatchObject({
        name: 'PasswordException',
        fileIndex: 1,
      });
    }
    expect([doc.sources().length, flags()]).toEqual([1, 'pristine']);
  });

  test('one that is undone counts for nothing, and ends once redo cannot bring it back', async () => {
    const { doc, state } = await play(handmade('A'));
    const { pages } = await doc.load([{ ...locked(), password: 'user' }]);
    const destroy = vi.spyOn(doc.sources()[1] as DocumentSource, 'destroy');
    doc.update(reverse);
    doc.update(own => [...own, ...pages]);
    doc.undo();
    expect([state().sources.length, pdfReaders((await doc.build()).bytes).pages()]).toEqual([1, ['A']]);
    doc.redo();
    expect(pdfReaders((await doc.build()).bytes).pages()).toEqual(['A', 'C']);
    doc.undo();
    doc.update(reverse);
    expect([doc.sources().length, destroy.mock.calls.length]).toEqual([1, 1]);
  });

  test('one that an action has loaded for nothing ends with the action', async () => {
    const { app, doc } = await play(handmade('A'));
    await app.run('ajout', () => doc.load([added]));
    expect(doc.sources()).toHaveLength(1);
  });
});

describe('protection', () => {
  const restricted = (password = '') => protectedByQpdf(richPdf(), password, ['256', '--modify=none', '--print=low']);

  test('a file with only an owner password shows its labels and attachments, and is saved as it was', async () => {
    const { app, doc, source } = await play(restricted());
    expect(source()).toMatchObject({ readOnly: true, rights: { printing: 'low' }, fieldCount: 2, damaged: false });
    expect(readPageLabels(await editableDoc(source()))).toHaveLength(2);
    expect(await loadAttachments(app)).toMatchObject([{ name: 'facture.xml' }]);

    const saved = pdfReaders((await doc.build()).bytes, 'owner').qpdf('--show-encryption');
    expect(saved).toMatch(/Supplied password is owner password.*print high resolution: not allowed/s);
    expect(pdfReaders((await doc.build(undefined, { plain: true })).bytes).qpdf('--show-encryption')).toContain(
      'not encrypted',
    );
  });

  test('the owner password lifts the restrictions without a change, for good and for the next opening', async () => {
    const file = { name: 'a.pdf', bytes: restricted('user'), password: 'user' };
    const { doc, source, state, flags } = await play();
    await doc.open([file]);
    doc.update(reverse);
    const answers = [];
    for (const password of ['', 'wrong', 'user', 'owner']) answers.push(await doc.unlock(source().id, password));
    expect(answers).toEqual(['wrong', 'wrong', 'opening', 'ok']);
    doc.undo();
    expect([flags(), source().rights, state().extras.security?.ownerPassword]).toEqual([
      'pristine canRedo',
      null,
      'owner',
    ]);

    await doc.open([file]);
    expect(source()).toMatchObject({ readOnly: false, ownerPassword: 'owner' });
  });

  test('an owner password that another tab knows lifts them here, and is passed on to one that asks', async () => {
    const bytes = restricted();
    const { id0, o } = (await readEncryption(bytes)) as EncryptionInfo;
    const set = { type: 'set', key: `${toHex(id0)}:${toHex(o.subarray(0, 48))}`, password: 'owner' };
    const [other, heard] = [new BroadcastChannel('quorvin-pdf.owner-passwords'), vi.fn()];
    onTestFinished(() => other.close());
    other.onmessage = ({ data }) => heard(data);
    other.postMessage(set);
    other.postMessage({ type: 'ask' });
    await vi.waitFor(() => expect(heard).toHaveBeenCalledWith(set));
    expect((await play(bytes)).source().rights).toBeNull();
  });

  test('a password with a sign that programs write in different ways', async () => {
    const { doc, state } = await play();
    await doc.open([
      { name: 'a.pdf', bytes: protectedByQpdf(handmade('A'), '5€', ['128', '--use-aes=y']), password: '5€' },
    ]);
    expect(
      pdfReaders((await doc.build()).bytes, '5€')
        .qpdf('--show-npages')
        .trim(),
    ).toBe(`${state().pages.length}`);
  });
});

test('a file of which the engine shows fewer pages than it has is not saved without them', async () => {
  const text = Buffer.from(handmade('A B')).toString('latin1').replace('/Count 2', '/Count 1');
  const { doc, state } = await play(Buffer.from(text, 'latin1'));
  expect(state().pages).toHaveLength(1);
  await expect(doc.build()).rejects.toThrow('« 0.pdf » est endommagé');
});

test('layers are saved as they are shown when that is asked', async () => {
  const { doc, source } = await play(richPdf());
  const config = await source().contentConfig;
  for (const [id] of config) config.setVisibility(id, true);
  const hidden = async (keepLayerState: boolean) =>
    /\/OFF \[\s+\d/.test(pdfReaders((await doc.build(undefined, { keepLayerState })).bytes).everything());
  expect([await hidden(false), await hidden(true)]).toEqual([true, false]);
});

test('a follow window shows what it is sent, and changes nothing', async () => {
  const origin = await play(handmade('A B'));
  const { app, doc, said, flags, order } = await play();
  app.set(documentState, { following: true });
  const { id, name, bytes } = origin.source();
  const sent = () => ({ ...origin.state().snapshot, title: 'a.pdf', sources: [{ id, name }] });

  await expect(doc.mirror(sent())).rejects.toThrow('Fichier du document non reçu.');
  await doc.mirror({ ...sent(), sources: [{ id, name, bytes }] });
  origin.doc.update(reverse);
  await doc.mirror(sent());
  doc.update(reverse);
  expect([order(), flags(), said(), doc.source(id)?.sizes.length]).toEqual(['10', '', followNotice, 2]);
  await expect(doc.open([{ name, bytes }])).rejects.toThrow(followNotice);
});
