import { expect, onTestFinished, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { FormValue } from '../../../../core/forms/formValue';
import { documentState } from '../../../state/document/document';
import { setAnswers } from '../../../state/forms/formAnswers';
import { forms, readForms } from '../../../state/forms/forms';
import { watch } from '../../../window/slices';
import type { ControlParts } from './Control';
import { TickBox } from './TickBox';

const FORM = handmade('A', {
  ok: widget('/FT/Btn/T(ok)/AP<</N<</Oui null/Off null>>>>'),
  A: '/Annots[@ok]',
  catalog: '/AcroForm<</Fields[@ok]>>',
});

test.each([
  ['a new tick is seen in its box, and the window hears of it later', false, 0],
  ['a tick that the page shows goes at once', true, 1],
])('%s', async (_, shown: FormValue, timesTold) => {
  const { app, open } = playDocuments();
  await open('/a.pdf', FORM);
  await readForms(app);
  await vi.waitFor(() => expect(app.get(documentState).commentsRead).toBe(true));
  setAnswers(app, { ok: shown });
  const { pages, sources } = app.get(documentState);
  const ok = sources[0] && app.get(forms).read.get(sources[0])?.widgets.get(0)?.[0];
  const parts = {
    frame: { page: pages[0], scale: 1 },
    widget: ok,
    value: shown,
    isPictured: true,
    pictureOf: () => undefined,
    onAnswer: (name: string, answer: FormValue) => setAnswers(app, { [name]: answer }),
    attributes: { className: 'field-control', style: {} },
  } as unknown as ControlParts;
  const box = draw(app, <TickBox {...parts} />).querySelector('input');
  const told = vi.fn();
  onTestFinished(watch(app, documentState, ({ extras }) => extras.formValues, told));
  told.mockClear();

  box?.focus();
  box?.click();
  expect(app.get(documentState).extras.formValues).toEqual({ ok: !shown });
  expect([box?.checked, told.mock.calls.length]).toEqual([!shown, timesTold]);
  // Until then it shows its tick by itself.
  if (!shown) expect(box?.matches('.pictured')).toBe(false);
  box?.click();
  expect([box?.checked, box?.matches('.pictured')]).toEqual([shown, true]);
});
