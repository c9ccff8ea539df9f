import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade, outline, widget } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { PageRef } from '../../../../core/document/pageRef';
import { joinLosses } from '../../files/saving/leftOut';
import { bookmarkEntries } from '../bookmarkEntries';
import { saveParts } from '../splitting/saveParts';
import { type ExtractChoice, extractPages } from './extractPages';

vi.mock('../splitting/saveParts');

const choice: ExtractChoice = { pages: [4, 2], remove: true, open: false, separate: false };

async function play() {
  const played = playDocuments();
  await played.open('/a.pdf', handmade('A B C D E'));
  const { app, files, state } = played;
  const lettersOf = (bytes?: Uint8Array) => bytes && pdfReaders(bytes).pages().join('');
  return {
    ...played,
    /** Answers whether it was done. */
    async extract(change?: Partial<ExtractChoice>) {
      let done = false;
      await app.run('extraction', async app => {
        done = await extractPages(app, { ...choice, ...change });
      });
      return done;
    },
    extracted: () => lettersOf(files.get('/x.pdf')),
    left: async () => lettersOf((await app.doc.build()).bytes),
    markPage: (at: number) =>
      app.doc.update(pages =>
        pages.map((page, index) => (index === at ? { ...page, redactions: [[0, 0, 9, 9]] } : page)),
      ),
    isUntouched: () => !state().dirty,
  };
}

test('pages leave the document once they are saved in their new order, in one step', async () => {
  const { extract, extracted, left, picks, said, app, isUntouched } = await play();
  picks.push('/x.pdf');
  expect([await extract(), extracted(), await left()]).toEqual([true, 'DB', 'ACE']);
  expect(said()).toBe('2 page(s) extraite(s) vers /x.pdf. 2 pages supprimées (Ctrl+Z pour annuler).');
  app.doc.undo();
  expect(isUntouched()).toBe(true);
});

test.each<[why: string, pick: string[], asked: string]>([
  ['nobody says where to', [], ''],
  ['it would replace the document’s own file', ['/a.pdf'], 'donnez un autre nom'],
])('nothing is saved nor removed when %s', async (_, pick, asked) => {
  const { extract, files, picks, isUntouched } = await play();
  picks.push(...pick);
  const before = [...files];
  const [done] = await Promise.all([extract(), asked && answer(asked, 'Fermer')]);
  expect([done, [...files], isUntouched()]).toEqual([false, before, true]);
});

test('a failed save removes nothing', async () => {
  const { extract, core, picks, isUntouched } = await play();
  picks.push('/x.pdf');
  vi.spyOn(core, 'saveCommit').mockResolvedValue({ ok: false, cause: 'diskFull', code: 'ENOSPC', path: '/x.pdf' });
  const [done] = await Promise.all([extract(), answer('est plein', 'Fermer')]);
  expect([done, isUntouched()]).toEqual([false, true]);
});

test('an extract can open without being saved, and its tab then asks before it closes', async () => {
  const { app, extract, left } = await play();
  const open = vi.spyOn(app.platform.tabs, 'open').mockResolvedValue();
  expect([await extract({ open: true }), await left()]).toEqual([true, 'ACE']);
  const [[file] = []] = open.mock.lastCall?.[0] ?? [];
  expect(file).toMatchObject({ name: 'a (extrait).pdf', unsaved: true });
});

test('pages with marked zones are removed only once the user knows what that means', async () => {
  const { extract, markPage, picks, state } = await play();
  markPage(1);
  picks.push('/x.pdf');
  const refused = extract();
  await answer('zones à caviarder', 'Annuler');
  expect([await refused, state().pages.length]).toEqual([false, 5]);
  const agreed = extract();
  await answer('zones à caviarder', 'Extraire et supprimer');
  expect([await agreed, state().pages.length]).toEqual([true, 3]);
});

test.each<[string, Partial<ExtractChoice>, string[], string]>([
  ['each page', {}, ['a - page 4.pdf: 4', 'a - page 2.pdf: 2'], ''],
  [
    'each bookmark',
    { bookmarks: { parts: [{ from: 1, to: 2, name: 'B.pdf', title: 'B', folder: 'A' }], index: true } },
    ['A/B.pdf: 1,2'],
    'href="A/B.pdf"',
  ],
])('a file for %s; without a folder for them nothing is removed', async (_, change, expected, index) => {
  const { extract, state, isUntouched } = await play();
  const numberOf = new Map(state().pages.map(({ id }, at) => [id, at + 1]));
  vi.mocked(saveParts)
    .mockResolvedValueOnce(null)
    .mockResolvedValueOnce({ folder: '/folder', losses: joinLosses([]), removedTexts: [] });
  expect([await extract({ separate: true, ...change }), isUntouched()]).toEqual([false, true]);
  expect([await extract({ separate: true, ...change }), state().pages.length]).toEqual([true, 3]);

  const [, { parts, more = [] }] = vi.mocked(saveParts).mock.lastCall ?? [null, { parts: [] }];
  expect(parts.map(({ name, pages }) => `${name}: ${pages.map(({ id }) => numberOf.get(id))}`)).toEqual(expected);
  expect(more.map(({ bytes }) => new TextDecoder().decode(bytes)).join()).toContain(index);
});

test('signatures stay with the file that has them, and only who takes some signed pages is told', async () => {
  const { open, extract, said, picks, files } = await play();
  const signed = handmade('A B', {
    catalog: '/AcroForm<</Fields[@field]/SigFlags 3>>',
    A: '/Annots[@field]',
    field: widget('/FT/Sig/T(s)/V<</Type/Sig/ByteRange[0 1 2 3]/Contents<3082>>>'),
  });
  await open('/s.pdf', signed);
  const told: string[] = [];
  for (const pages of [[1], [2], [1, 2]]) {
    picks.push('/x.pdf');
    await extract({ pages, remove: false });
    told.push(said());
  }
  expect(files.get('/x.pdf')).toEqual(signed);
  expect(told).toEqual([
    '1 page(s) extraite(s) vers /x.pdf. 1 signature numérique ne vaut que dans le fichier d’origine.',
    '1 page(s) extraite(s) vers /x.pdf',
    '2 page(s) extraite(s) vers /x.pdf',
  ]);
});

test('who extracts pages of an electronic invoice is told that its data stay behind', async () => {
  const { open, extract, said, picks } = await play();
  const invoice = handmade('A B', {
    catalog: '/Names<</EmbeddedFiles<</Names[(factur-x.xml)@file]>>>>',
    file: '<</Type/Filespec/F(factur-x.xml)/EF<</F @data>>>>',
    data: '<<>> stream <xml/>',
  });
  await open('/f.pdf', invoice);
  picks.push('/x.pdf');
  await extract({ pages: [1], remove: false });
  expect(said()).toBe(
    '1 page(s) extraite(s) vers /x.pdf. 1 pièce jointe reste dans le seul document d’origine, comme les données d’une facture électronique.',
  );
});

test('a bookmark gives no file the words that are marked for redaction', async () => {
  const { app, open } = playDocuments();
  const marks = outline(['/Title(Dupont)/Dest[@Dupont/Fit]', '/Title(Durand)/Dest[@Durand/Fit]']);
  await open('/a.pdf', handmade('Dupont Durand', { catalog: '/Outlines @outlines', ...marks }));
  app.doc.update(([first, ...rest]) => [{ ...(first as PageRef), redactions: [[0, 140, 300, 180]] }, ...rest]);
  expect((await bookmarkEntries(app)).map(({ title }) => title)).toEqual(['█████', 'Durand']);
});
