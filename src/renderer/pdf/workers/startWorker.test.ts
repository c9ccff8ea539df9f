import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import '../../../../test/workersInNode';
import { fieldsAlone } from '../../../core/forms/answers/fieldsAlone';
import { formFields } from '../../../core/forms/file/formFields';
import { speakAs } from '../../../core/i18n';
import { objectId } from '../../../core/pdf/objects';
import { openPdf } from '../../../core/pdf/openPdf';
import { WORKERS } from '../../workers';
import { startWorker } from './startWorker';

const speakFrench = () => speakAs(new Map(), 'fr-FR');

test('a worker writes dates as its page does', async () => {
  onTestFinished(speakFrench);
  speakAs(new Map(), 'en-GB');
  const { call, end } = startWorker('answers', {});
  onTestFinished(end);
  // As each new thread.
  speakFrench();

  const format = '/AA<</F<</S/JavaScript/JS(AFDate_FormatEx\\("d mmmm yyyy"\\))>>>>';
  const form = await openPdf(handmade('A', { A: '/Annots[@date]', date: widget(`/FT/Tx/T(date)${format}`) }));
  const ids = formFields(form).flatMap(({ widgets }) => widgets.map(({ ref }) => objectId(ref)));
  const { file } = await call('answersAlone', await fieldsAlone(form, 0, ids), ids, { date: '01/02/2024' });
  expect(pdfReaders(file).everything()).toMatch(/\(1 February 2024\)|<312046656272756172792032303234>/i);
});

test('whoever waits hears that the functions can’t be loaded, and that a worker was stopped', async () => {
  const loading = vi.spyOn(WORKERS, 'answers');
  onTestFinished(() => loading.mockRestore());
  loading.mockRejectedValueOnce(new Error('no such file'));
  const broken = startWorker('answers', { brokenOff: () => 'interrompu' });
  const question = ['answersAlone', new Uint8Array(), [], {}] as const;
  await expect(broken.call(...question)).rejects.toThrow('interrompu');
  await expect(broken.call(...question)).rejects.toThrow('interrompu');

  loading.mockRejectedValueOnce(new Error('no such file'));
  const untold = startWorker('answers', {});
  await expect(untold.call(...question)).rejects.toThrow('Le traitement s’est interrompu.');

  loading.mockReturnValueOnce(new Promise(() => {}));
  const stop = new AbortController();
  const waiting = startWorker('answers', { signal: stop.signal }).call(...question);
  stop.abort(new Error('annulé'));
  await expect(waiting).rejects.toThrow('annulé');
});
