/*
 * Starts a print whose answer is held back, asks to leave meanwhile, then lets the print fail. The
 * order matters: the question about leaving comes up only while the request is pending, and the
 * failure must take it away without closing the window.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../test/draw';
import { playWindow } from '../../../test/playWindow';
import type { PrintRunResult } from '../../bridge/printWindow';
import { DEFAULT_PROFILE, type PrintProfile } from '../../core/printProfiles/printProfile';
import { line } from '../desktop';
import { JobView } from './JobView';

test('the question whether to leave a print that is being made goes once that has failed, and the reason stays', async () => {
  // The promise below puts its `resolve` here. A print that fails is an answer with `ok: false`,
  // not a rejection.
  let fail = (_: PrintRunResult) => {};
  vi.spyOn(line, 'request').mockReturnValue(new Promise(resolve => (fail = resolve)));
  const tell = vi.spyOn(line, 'message');
  const profile: PrintProfile = { ...DEFAULT_PROFILE, name: 'Standard' };
  const settings = { profiles: [profile], defaultId: profile.id, cloud: {}, documents: '', passwordsStored: true };
  const job = { id: '1', name: 'Devis', jobName: '', pages: 1 };
  const host = draw(playWindow().app, <JobView job={job} settings={settings} />);
  // Has React finish the update of the click before Escape is pressed, so the key meets a print
  // under way.
  flushSync(() => host.querySelector<HTMLElement>('button.primary')?.click());
  dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  // Looks through the whole document afresh at each call; undefined means that the prompt's
  // element is gone, not just empty.
  const question = () => document.querySelector('.prompt-host')?.textContent;
  await vi.waitFor(() => expect(question()).toContain('La création du PDF continuera'));

  fail({ ok: false, message: 'Le disque est plein.', notes: [] });
  await vi.waitFor(() => expect(host.textContent).toContain('Le disque est plein.'));
  expect(question()).toBeUndefined();
  // Had the window been told to close, the user could not read the reason.
  expect(tell.mock.calls.flat()).not.toContain('closePrintWindow');
});
