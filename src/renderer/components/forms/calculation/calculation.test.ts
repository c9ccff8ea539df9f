import { expect, onTestFinished, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { scripts } from '../../../../../test/fixtures/formFields';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { setAnswers } from '../../../state/forms/formAnswers';
import { saveFormSettings } from '../../../state/forms/formSettings';
import { formAnswers, readForms } from '../../../state/forms/forms';
import { status } from '../../../state/frame/status';
import { calculateNow } from './calculateNow';
import { formCalculationFeature } from './feature';

const calculated = (script: string) => `/Ff 1${scripts({ C: script })}`;

const invoice = (tax: string) =>
  handmade('A', {
    catalog: '/AcroForm<</Fields[@price @tax @total @due]>>',
    A: '/Annots[@price @tax @total @due]',
    price: widget('/FT/Tx/T(price)'),
    tax: widget(`/FT/Tx/T(tax)/V(${tax})`),
    total: widget(`/FT/Tx/T(total)${calculated('AFSimple_Calculate("SUM", ["price", "tax"]);')}`),
    due: widget(`/FT/Tx/T(due)/TU(À payer le)${calculated('due(getField("price").value);')}`),
  });

async function play() {
  const played = playDocuments([formCalculationFeature]);
  const { app, open } = played;
  return {
    ...played,
    answers: () => app.get(formAnswers),
    async openInvoice(tax: string) {
      app.doc.markSaved({ name: 'invoice.pdf', location: '/invoice.pdf' });
      await open('/invoice.pdf', invoice(tax));
      await readForms(app);
    },
  };
}

test('sums follow an answer as one step, and the next file starts anew', async () => {
  const { app, openInvoice, answers } = await play();
  await openInvoice('0.2');
  setAnswers(app, { price: '0.1', total: '99' });
  expect(answers()).toMatchObject({ price: '0.1', total: '0.3' });
  app.doc.undo();
  expect(answers()).toMatchObject({ price: '', total: '' });
  app.doc.redo();

  await openInvoice('5');
  expect(answers()).toMatchObject({ price: '', total: '' });
  setAnswers(app, { price: '1' });
  expect(answers().total).toBe('6');

  onTestFinished(() => saveFormSettings({ autoCalculate: true }));
  saveFormSettings({ autoCalculate: false });
  setAnswers(app, { price: '2' });
  expect(answers()).toMatchObject({ price: '2', total: '6' });
});

test('what the form calculates by more than we understand is named, once in each document', async () => {
  const { app, openInvoice, said } = await play();
  const notice = 'À vérifier : À payer le. Le formulaire calcule cela par un script, que l’éditeur n’exécute pas.';
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  for (const _ of [1, 2]) {
    await openInvoice('1');
    setAnswers(app, { tax: '2' });
    expect(said()).not.toBe(notice);
    for (const price of ['2', '3']) {
      app.set(status, { message: '' });
      setAnswers(app, { price });
      expect(said()).toBe(notice);
    }
    vi.advanceTimersByTime(60_000);
    app.set(status, { message: '' });
    setAnswers(app, { price: '4' });
    expect(said()).toBe('');
  }
});

test('a total that its form hides is named once; what other sums need of hidden ones is not', async () => {
  const { app, open, said } = await play();
  const sum = (name: string, of: string) =>
    widget(`/FT/Tx/T(${name})/F 2${calculated(`AFSimple_Calculate("SUM", ["${of}"]);`)}`);
  await open(
    '/a.pdf',
    handmade('A', {
      catalog: '/AcroForm<</Fields[@price @part @total]>>',
      A: '/Annots[@price @part @total]',
      price: widget('/FT/Tx/T(price)'),
      part: sum('part', 'price'),
      total: sum('total', 'part'),
    }),
  );
  await readForms(app);
  setAnswers(app, { price: '2' });
  await vi.waitFor(() => expect(said()).toMatch(/^Résultat masqué : total\. Seul un script/));
});

test('the order of sums is arranged with what only its author’s script knows, and taken back', async () => {
  const { app, state, openInvoice } = await play();
  await openInvoice('1');
  const names = () => Array.from(document.querySelectorAll('option'), ({ textContent }) => textContent);
  const open = () => app.command('calculationOrder');
  open();
  await vi.waitFor(() => expect(names()).toEqual(['1. total', '2. due']));
  await answer('Ordre de calcul', '▼ Descendre');
  expect(names()).toEqual(['1. due', '2. total']);
  await answer('Ordre de calcul', 'OK');
  expect(state().extras.calculationOrder).toEqual(['due', 'total']);

  open();
  await vi.waitFor(() => expect(names()).toEqual(['1. due', '2. total']));
  await answer('Ordre de calcul', 'Ordre automatique');
  expect(state().extras).not.toHaveProperty('calculationOrder');
});

test('sums are brought up to date at once, also where they follow no answer', async () => {
  const { app, openInvoice, answers, said } = await play();
  onTestFinished(() => saveFormSettings({ autoCalculate: true }));
  saveFormSettings({ autoCalculate: false });
  await openInvoice('0.2');
  setAnswers(app, { price: '0.1' });
  for (const n of [1, 0]) {
    calculateNow(app);
    expect(said()).toContain(`${n} champ(s) calculé(s) mis à jour.`);
  }
  expect(answers().total).toBe('0.3');
});
