import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { watch } from '../../window/slices';
import { documentState } from '../document/document';
import { hasUnsaved } from '../typing/typing';
import { answerQuietly, onAnswered } from './answerQuietly';
import { setAnswers } from './formAnswers';
import { readForms } from './forms';

const FORM = handmade('A', {
  prix: widget('/FT/Tx/T(prix)'),
  total: widget('/FT/Tx/T(total)/AA<</C<</S/JavaScript/JS(AFSimple_Calculate\\("SUM", ["prix"]\\);)>>>>'),
  A: '/Annots[@prix @total]',
  catalog: '/AcroForm<</Fields[@prix @total]/CO[@total]>>',
});

test('answers by keys are there at once, with their sums; the window hears of many together, after typing', async () => {
  const { app, open } = playDocuments();
  await open('/a.pdf', FORM);
  await readForms(app);
  // What is still being read of the file is told as it comes.
  await vi.waitFor(() => expect(app.get(documentState).commentsRead).toBe(true));
  const field = Object.assign(document.createElement('input'), { className: 'field-control' });
  document.body.append(field);
  field.focus();
  vi.useFakeTimers();
  onTestFinished(() => {
    vi.advanceTimersByTime(5000);
    vi.useRealTimers();
    field.remove();
  });
  const [told, shown] = [vi.fn(), vi.fn()];
  onTestFinished(watch(app, documentState, ({ extras }) => extras.formValues, told));
  onTestFinished(onAnswered(app, 'total', shown));
  told.mockClear();

  for (const prix of ['1', '2', '3']) {
    answerQuietly(app, 'prix', () => setAnswers(app, { prix }));
    expect(app.get(documentState).extras.formValues).toEqual({ prix, total: prix });
    await vi.advanceTimersByTimeAsync(100);
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }));
  }
  expect([told.mock.calls.length, shown.mock.calls.length, app.get(hasUnsaved)]).toEqual([0, 3, true]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(told.mock.calls).toEqual([[{ prix: '3', total: '3' }]]);

  // Whoever never pauses is followed all the same.
  for (let key = 0; key < 30; key++) {
    answerQuietly(app, 'prix', () => setAnswers(app, { prix: String(key) }));
    await vi.advanceTimersByTimeAsync(100);
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }));
  }
  expect(told).toHaveBeenCalledTimes(6);
});
