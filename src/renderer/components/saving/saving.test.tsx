/*
 * Plays saves against fake timers and checks what the banner and the failure dialog tell the user.
 * The window's platform commits a save after the number of milliseconds in its path; notices then
 * moves the clock and reads the savingUi slice. Saves have to be started before notices is called,
 * since that call is what lets time pass. The dialog test goes round the platform and writes an
 * error straight into savingUi.
 */
import { flushSync } from 'react-dom';
import { expect, onTestFinished, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow, showPages } from '../../../../test/playWindow';
import type { SaveOutcome } from '../../../core/saving/saveFailure';
import { DEFAULT_DOC_OPTIONS, saveDocOptions } from '../../state/files/docOptions';
import { type SaveErrorInfo, savingUi } from '../../state/files/saving';
import { DialogHost } from '../frame/DialogHost';
import { savingFeature } from './feature';

/** A window whose saves take the time that their file's name says: "/300.pdf". */
function play(outcome: SaveOutcome = { ok: true, attempts: 1, inPlace: false, version: { device: '', size: 0 } }) {
  // The fake clock has to be in place before the window exists, so that the timers of both the
  // banner and the commit obey it.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { app } = playWindow([{ ...savingFeature, commands: { save() {} } }], {
    saveBegin: async path => path,
    saveCommit: token => new Promise(done => setTimeout(done, Number.parseInt(token.slice(1), 10), outcome)),
  });
  showPages(app, 1);
  const save = (ms: number) => void app.platform.saveTo(`/${ms}.pdf`, new Uint8Array()).catch(() => {});

  /** What the banner says, each time that changes. */
  async function notices(during: number) {
    // Times count from this call, not from the start of the test, so a second call begins at 0
    // again.
    const said: string[] = [];
    let last = '';
    for (let ms = 0; ms <= during; ms += 100) {
      // The first round advances by 0, which lets work that is already due settle; the later ones
      // advance by 100, so ms equals the time elapsed.
      await vi.advanceTimersByTimeAsync(ms && 100);
      const { notice } = app.get(savingUi);
      const now = notice ? `${notice.kind} ${notice.name}`.trim() : '';
      if (now !== last) said.push(`${ms}: ${now}`.trim());
      last = now;
    }
    return said;
  }
  return { app, save, notices };
}

// A save shows as running from 500 ms on, and its confirmation stays for 2500 ms: 300 gives 2800,
// 4000 gives 6500. Of two saves at once, the end of the shorter one changes nothing in the banner.
test.each([
  [[300], true, ['300: saved 300.pdf', '2800:']],
  [[900], true, ['500: saving 900.pdf', '900: saved 900.pdf', '3400:']],
  [[900], false, ['500: saving 900.pdf', '900:']],
  [[900, 4000], true, ['500: saving 900.pdf', '4000: saved 4000.pdf', '6500:']],
])('saves of %j ms, confirmed: %s', async (durations, saveNotice, expected) => {
  const { save, notices } = play();
  saveDocOptions({ ...DEFAULT_DOC_OPTIONS, saveNotice });
  durations.forEach(save);
  expect(await notices(7000)).toEqual(expected);
});

test('a save that is refused because the window is busy says so, unless a save is what runs', async () => {
  const { app, save, notices } = play();
  // This promise never settles, so the window stays busy for the rest of the test.
  void app.run('export', () => new Promise(() => {}));
  app.command('save');
  expect(await notices(3000)).toEqual(['0: wait', '2500:']);
  save(300);
  app.command('save');
  expect(await notices(300)).toEqual(['300: saved 300.pdf']);
});

test('a file that could not be written is never called saved', async () => {
  const { save, notices } = play({ ok: false, code: 'ENOSPC', cause: 'diskFull', path: '/600.pdf' });
  save(600);
  expect(await notices(1000)).toEqual(['500: saving 600.pdf', '600:']);
});

test('the dialog of a failed save says what is untouched, and offers to try again', () => {
  const { app } = play();
  const host = draw(app, <DialogHost />);
  // Returns the error as it stands when the retry runs; the null expected at the end shows that
  // the dialog clears it first.
  const retry = vi.fn(() => app.get(savingUi).error);
  const show = (error: SaveErrorInfo) => flushSync(() => app.set(savingUi, { error }));
  show({ message: 'Le disque est plein.', retry });
  expect(host.textContent).toMatch(/est plein.*disque n’a pas été modifié.*ouvert n’est pas modifié/);

  show({ message: 'm', backup: '/copie', document: true, retry, saveAs() {} });
  const buttons = [...host.querySelectorAll('button')].map(button => button.textContent);
  expect([buttons, host.textContent.includes('disque')]).toEqual([['Fermer', 'Enregistrer sous…', 'Réessayer'], false]);
  (document.activeElement as HTMLElement).click();
  expect(retry).toHaveReturnedWith(null);
});
