import { flushSync } from 'react-dom';
import { expect, onTestFinished, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { playWindow, showPages } from '../../../../../test/playWindow';
import { readPlan, type SignaturePlan } from '../../../../core/signing/plans';
import { documentState } from '../../../state/document/document';
import { changePlans, loadPlans } from '../../../state/signing/signaturePlans';
import { signingUi } from '../../../state/signing/signing';
import { setMeasureUnit } from '../../../state/viewer/viewAids';
import { zonePick } from '../../../state/viewer/zonePick';
import { applyPlan, copyPlan, deletePlan, dragPlan } from './planActions';
import SignPlansPanel from './SignPlansPanel';

const PLANS = [
  { id: 'mayor', name: 'Maire', width: 200, height: 80 },
  { id: 'visa', name: 'Visa', visible: false, certify: 2 },
].map(plan => readPlan(plan) as SignaturePlan);

function openPanel(pages: number) {
  const played = playWindow([{ commands: { digitalSign() {} } }]);
  const { app } = played;
  changePlans(() => PLANS);
  showPages(app, pages);
  const panel = draw(app, <SignPlansPanel />);
  const buttons = () =>
    Array.from(
      panel.querySelectorAll('button:not([disabled])'),
      button => button.getAttribute('aria-label') ?? button.textContent,
    );
  const started = () => app.get(signingUi).dialog;
  return { ...played, panel, buttons, started };
}

test('a visible signature waits for its place, another opens the dialog at once', async () => {
  const { app, panel, started, said } = openPanel(2);
  applyPlan(app, 'visa');
  expect(started()).toEqual({ planId: 'visa' });

  flushSync(() => applyPlan(app, 'mayor'));
  expect(panel.querySelector('.placing')?.textContent).toContain('Maire');
  expect(said()).toContain('« Maire »');
  const zone = { pageId: 'p', rect: [10, 20, 210, 100] as const };
  expect(app.get(zonePick).picking).toMatchObject({ by: 'doubleClick', clickSize: { width: 200, height: 80 } });
  app.get(zonePick).picking?.settle({ ...zone, rect: [...zone.rect] });
  await vi.waitFor(() => expect(started()).toEqual({ planId: 'mayor', zone }));
});

test('a plan that is not seen needs no place where it is dropped', async () => {
  const { app, started } = openPanel(1);
  dragPlan(app, 'visa');
  app.get(zonePick).picking?.settle({ pageId: 'p', rect: [10, 20, 10, 20] });
  await vi.waitFor(() => expect(started()).toEqual({ planId: 'visa' }));
});

test('what cannot be signed can still have its plans arranged, and says why', () => {
  const { app, panel, buttons, started } = openPanel(1);
  expect(buttons().filter(text => text === 'Appliquer')).toHaveLength(2);
  flushSync(() => app.set(documentState, { following: true }));
  expect(buttons()).toEqual(['Afficher les réglages du plan', 'Afficher les réglages du plan']);
  expect(panel.textContent).toContain('Cette fenêtre suit');

  const row = panel.querySelector('.sign-plan');
  flushSync(() => row?.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true })));
  const entries = Array.from(document.querySelectorAll('[role=menuitem]'), ({ textContent }) => textContent);
  expect(entries).toEqual(['Afficher le plan', 'Copier le plan', 'Supprimer le plan']);
  applyPlan(app, 'visa');
  expect(started()).toBeNull();
});

test('a plan is copied under a name of its own, and one that is deleted no longer waits for its place', async () => {
  const { app, panel, said } = openPanel(1);
  await copyPlan(app, 'mayor');
  expect(loadPlans().map(({ name }) => name)).toEqual(['Maire', 'Maire (copie)', 'Visa']);
  expect(said()).toContain('« Maire (copie) »');

  applyPlan(app, 'mayor');
  const deleted = deletePlan(app, 'mayor');
  await answer('« Maire »', 'Supprimer');
  await deleted;
  expect(app.get(zonePick).picking).toBeNull();
  await vi.waitFor(() => expect(panel.querySelectorAll('.sign-plan')).toHaveLength(2));
});

test('the sizes follow the unit that is chosen while the panel is open', () => {
  const { panel } = openPanel(1);
  onTestFinished(() => setMeasureUnit('cm'));
  flushSync(() => setMeasureUnit('pt'));
  expect(panel.textContent).toContain('200 × 80 pt');
});
