import { expect, test, vi } from 'vitest';
import { answer, type } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { Annotation } from '../../../../core/comments/annotation';
import { listComments } from '../../../../core/comments/commentList';
import type { Rect } from '../../../../core/geometry/geometry';
import { commentsUi } from '../../../state/comments/comments';
import { rightsDialog } from '../../../state/document/protection';
import { commentSummaryFeature } from './feature';

const box = (contents: string, rect: Rect): Annotation => {
  const common = { author: 'Zoé', created: '', modified: '', color: [0, 0, 0], opacity: 1 } as const;
  return { ...common, id: contents, kind: 'rectangle', rect, width: 1, contents };
};

/** A document of three pages, of which the first and the last have two comments each. */
async function play(file: Uint8Array = handmade('A B C')) {
  const opened: Uint8Array[] = [];
  const played = playDocuments([commentSummaryFeature], {
    openElsewhere: async documents => void opened.push(...documents.flat().map(({ bytes }) => bytes)),
  });
  const { app, open, said, idle } = played;
  await open('/plan.pdf', file);
  // It tells what the author forbids.
  app.set(rightsDialog, { source: null });
  app.doc.update(pages =>
    pages.map((page, at) =>
      at === 1
        ? page
        : { ...page, annotations: [box(`un${at}`, [30, 100, 90, 140]), box(`deux${at}`, [120, 100, 180, 140])] },
    ),
  );
  async function choose(...labels: string[]) {
    await idle();
    app.command('commentSummary');
    const dialog = await vi.waitFor(() => document.querySelector('[role=dialog]') ?? Promise.reject(new Error('none')));
    for (const wanted of labels) {
      const label = [...dialog.querySelectorAll('label')].find(({ textContent }) => textContent?.startsWith(wanted));
      label?.querySelector('input')?.click();
      await new Promise(setImmediate);
    }
    return dialog;
  }
  const done = (sentence: string) => vi.waitFor(() => expect(said()).toContain(sentence));
  return { ...played, opened, choose, done };
}

test('a text lists the comments of the chosen pages that the panel shows, with the pages’ own numbers', async () => {
  const { app, picks, files, state, choose, done } = await play();
  const listed = listComments(state().pages).filter(({ annotation }) => annotation.id.startsWith('deux'));
  app.set(commentsUi, { listed });
  picks.push('/liste.txt');
  const dialog = await choose('Texte (.txt)', 'seulement ceux affichés (2)');
  await type(dialog.querySelector('input[type=text]') as HTMLInputElement, '2-3');
  await answer('4 commentaire(s)', 'Enregistrer…');
  await done('Résumé enregistré : /liste.txt');
  const lines = new TextDecoder('utf-8', { ignoreBOM: true }).decode(files.get('/liste.txt')).split('\r\n');
  expect(lines[0]).toBe('\ufeffRésumé des commentaires — plan.pdf');
  expect(lines.slice(3)).toEqual(['== Page 3 ==', '• Rectangle — Zoé', '    deux2', '']);
});

test('the pages come into a new document, without what redaction will remove, and protected as they are', async () => {
  const file = protectedByQpdf(handmade('A B C'), '', ['256', '--modify=none', '--print=low']);
  const { app, opened, choose, done } = await play(file);
  app.doc.update(pages => pages.map((page, at) => (at === 2 ? { ...page, redactions: [[100, 90, 200, 190]] } : page)));
  await choose('PDF avec les pages');
  await answer('PDF avec les pages', 'Créer');
  await done('Résumé des commentaires ouvert dans un nouvel onglet');
  const { pages, qpdf } = pdfReaders(opened[0] as Uint8Array);
  const [first, last, ...others] = pages();
  expect(others).toEqual([]);
  expect(first).toMatch(/page 1 — 2 commentaire\(s\).*deux0/s);
  expect(last).toMatch(/page 3 — 1 commentaire\(s\).*un2/s);
  expect(last).not.toContain('deux');
  expect(qpdf('--show-encryption')).toMatch(/print high resolution: not allowed/);
});

test('where the author has closed the pages to copies, only the comments can leave', async () => {
  const { choose } = await play(protectedByQpdf(handmade('A B C'), '', ['256', '--extract=n']));
  const dialog = await choose();
  const choices = [...dialog.querySelectorAll('input[type=radio]')].slice(0, 3) as HTMLInputElement[];
  expect(choices.map(({ disabled }) => disabled)).toEqual([false, false, true]);
});
