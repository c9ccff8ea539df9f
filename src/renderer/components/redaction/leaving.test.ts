import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import type { PlatformFile } from '../../../bridge/documents';
import { DEFAULT_FLATTEN } from '../../../core/flattening/flattenChoice';
import { redactionNote } from '../../state/redaction/redaction';
import { closeTraces, redactionTraces } from '../../state/redaction/redactionTraces';
import type { AppWindow } from '../../window/appWindow';
import { exportCommentsAs } from '../comments/exchange/exportComments';
import { save } from '../files/saving/save';
import { messageFile } from '../files/sending/messageFile';
import { mailFeature } from '../mail/feature';
import { combine } from '../pages/combining/combine';
import type { CombineChoice } from '../pages/combining/combineChoice';
import { extractPages } from '../pages/extracting/extractPages';
import { savePrintLayout } from '../printing/savePrintLayout';
import { saveFlattened } from '../saving/flattening/saveFlattened';
import { redactionFeature } from './feature';

const SECRET = {
  info: '/Title(Dossier Dupont)',
  Suite: '/Annots[@note]',
  Suitetext: '<<>> stream BT /F 20 Tf 20 150 Td (Annexe Dupont) Tj ET',
  note: '<</Subtype/Text/F 4/Rect[200 10 220 30]/Contents(Vu par Dupont)>>',
};

async function play(file: Record<string, string> = SECRET) {
  const sent: string[] = [];
  const opened: PlatformFile[] = [];
  const played = playDocuments([redactionFeature, mailFeature], {
    async mailDocument(name) {
      sent.push(name);
      return { result: 'sent', name };
    },
    openElsewhere: async documents => void opened.push(...documents.flat()),
    logError() {},
  });
  const { app, open } = played;
  await open('/acte.pdf', handmade('Dupont Suite', file));
  const mark = () =>
    app.doc.update(pages => pages.map((page, at) => (at ? page : { ...page, redactions: [[10, 140, 290, 190]] })));
  return {
    ...played,
    sent,
    opened,
    mark,
    /** The list of its places was seen. */
    async redact() {
      mark();
      await Promise.all([save(app, 'save'), answer('va être supprimé définitivement', 'Remplacer')]);
      await vi.waitFor(() => expect(app.get(redactionTraces).looking).toBe(null));
      closeTraces(app);
      app.set(redactionNote, { redactedUncleaned: false });
    },
    told: async () => {
      await vi.waitFor(() => expect(app.get(redactionTraces).traces).not.toEqual([]));
      const { traces, copy } = app.get(redactionTraces);
      return [copy?.name, [...new Set(traces.map(({ kind }) => kind))].join()];
    },
  };
}

const extracting = { pages: [2], remove: false, open: false, separate: false };

test.each<[string, (app: AppWindow) => Promise<unknown>, string]>([
  ['flattened', app => saveFlattened(app, DEFAULT_FLATTEN), 'title,page'],
  ['an extract', app => app.run('', app => extractPages(app, extracting)), 'title,page,comment'],
  ['sheets', app => savePrintLayout(app, { pages: [2], dpi: 300, comments: true }), 'page'],
  ['its comments alone', app => exportCommentsAs(app, 'xfdf'), 'text'],
  ['under another name', app => save(app, 'saveAs'), 'title,page,comment'],
])('what leaves %s tells the redacted words that are still in it', async (_, leave, kinds) => {
  const { app, redact, picks, told } = await play();
  await redact();
  picks.push('/b.pdf');
  await leave(app);
  expect(await told()).toEqual([
    kinds === 'title,page,comment' && !app.get(redactionTraces).copy ? undefined : 'b.pdf',
    kinds,
  ]);
});

test('a copy of which only its own marks were redacted tells them too, and a clean one nothing', async () => {
  const { app, mark, picks, told, said } = await play();
  mark();
  picks.push('/b.pdf', '/c.pdf');
  const saving = saveFlattened(app, DEFAULT_FLATTEN);
  await answer('ne sera pas dans la copie', 'Enregistrer');
  await saving;
  expect(await told()).toEqual(['b.pdf', 'title,page']);
  // The document still has them, under its marks.
  expect(app.get(redactionTraces).removed).toEqual([]);

  closeTraces(app);
  app.doc.undo();
  await saveFlattened(app, DEFAULT_FLATTEN);
  expect(said()).not.toContain('caviardés');
});

test('before a mail, one question names the places; who wants to correct them finds them in a list', async () => {
  const { app, redact, mark, sent, said } = await play();
  await redact();
  const send = async () => {
    app.command('sendMail');
    await answer('Envoyer par e-mail', 'Envoyer');
  };
  await send();
  await answer('contient encore des mots caviardés', 'Voir les endroits');
  await answer('Dossier Dupont', 'Annuler');
  const isListed = () =>
    vi.waitFor(() => expect(document.querySelector('.traces-window')?.textContent).toContain('Vu par Dupont'));
  await isListed();
  // Another try doesn't take the list away.
  void app.run('', messageFile);
  await answer('contient encore des mots caviardés', 'Annuler');
  await isListed();
  expect(sent).toEqual([]);
  closeTraces(app);

  mark();
  await send();
  await answer('ne sera pas dans la pièce jointe', 'Continuer quand même');
  await vi.waitFor(() => expect(said()).toContain('a été remis à votre messagerie'));
  expect([sent, document.querySelector('.traces-window')]).toEqual([['acte.pdf'], null]);
});

test('a new document that is made of a redacted one knows its words, and nothing that is stored does', async () => {
  const { app, redact, opened } = await play();
  await redact();
  await app.run('', app => extractPages(app, { ...extracting, open: true }));
  const items = [{ key: '', name: 'acte.pdf', location: '/acte.pdf', range: '' }];
  const combining: CombineChoice = { items, place: 'new', page: 1, bookmarks: false, keepExtension: false };
  await app.run('', app => combine(app, combining, app.signal));
  const known = expect.arrayContaining(['Dupont']);
  expect(opened.map(({ removedTexts }) => removedTexts)).toEqual([known, known]);
  expect(JSON.stringify(localStorage)).not.toContain('Dupont');
});
