/*
 * Plays the checker's dialogs in a drawn window with mocked callbacks, so that no real document is
 * checked or changed. `open` draws the results dialog over a given list of results and returns the
 * mocks with helpers to find and await what is shown. The tests then follow the clicks: fixing in
 * a row, progress, skipped checks, the options at the start, and the passing on of picture
 * descriptions.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import type { CheckResult, FixKey } from '../../../../core/checker/checkResult';
import { AccessibilityDialog, type CheckRun } from './AccessibilityDialog';
import { AltTextDialog } from './AltTextDialog';
import type { ShowPreview } from './altTexts';
import { OPTIONS_KEY, parseCheckerOptions } from './checkerOptions';

/**
 * The id serves as label too, so a test can name a line by one word. `fix` is left out altogether
 * when there is none.
 */
const line = (id: string, status: CheckResult['status'], fix?: FixKey): CheckResult => ({
  id,
  category: 'Document',
  label: id,
  status,
  detail: '',
  ...(fix && { fix }),
});

// The checker's options lie in the local storage and would otherwise pass from one test to the
// next.
beforeEach(() => localStorage.clear());

function open(found: CheckResult[], pdfua = false) {
  const run = vi.fn<CheckRun>(async () => found);
  const onFix = vi.fn(async (_fix: FixKey) => {});
  const onClose = vi.fn();
  const host = draw(
    playWindow().app,
    <AccessibilityDialog
      run={run}
      onFix={onFix}
      pdfua={pdfua}
      onPdfUa={vi.fn()}
      onSaveReport={vi.fn()}
      onAttachReport={vi.fn()}
      onClose={onClose}
    />,
  );
  // Matches the start of the text, so « Vérifier » does not find « Revérifier ».
  const find = (words: string) =>
    [...host.querySelectorAll<HTMLElement>('label, button')].find(({ textContent }) => textContent?.startsWith(words));
  const shown = (words: string) => vi.waitFor(() => expect(host.textContent).toContain(words));
  // `box` is a function because the input has to be looked up afresh after each draw.
  return { host, run, onFix, onClose, find, shown, box: () => find('Déclarer')?.querySelector('input') };
}

test('« Tout corriger » does what needs nothing more from the user, in order, and then checks once', async () => {
  // Each left-out line stands for a reason: `tooltips` is covered by `tag`, `ocr` needs the user,
  // and `title` is already `ok`.
  const { run, onFix, find, shown } = open([
    line('fonts', 'fail', 'fonts'),
    line('tagged', 'fail', 'tag'),
    line('tooltips', 'fail', 'tooltips'),
    line('scanned', 'fail', 'ocr'),
    { ...line('language', 'warning', 'language'), language: 'de-DE' },
    line('title', 'ok', 'title'),
  ]);
  await shown('4 non conforme(s) · 1 à surveiller · 1 conforme(s) · 0 information(s)');
  expect(find('Allemand')).toBeDefined();
  find('Tout corriger')?.click();
  // One check on opening and one after all the fixes, not one after each.
  await vi.waitFor(() => expect(run).toHaveBeenCalledTimes(2));
  // The language found in the result comes along as second argument; the other fixes get
  // undefined.
  expect(onFix.mock.calls).toEqual([
    ['fonts', undefined],
    ['tag', undefined],
    ['language', 'de-DE'],
  ]);
});

test('a fix that fails is told, and those after it wait', async () => {
  const { run, onFix, find, shown } = open([line('tagged', 'fail', 'tag'), line('fonts', 'fail', 'fonts')]);
  await shown('2 non conforme(s)');
  onFix.mockRejectedValueOnce(new Error('Interdit'));
  find('Tout corriger')?.click();
  await shown('Interdit');
  // One fix and one check: the failure of `tag` stops the row before `fonts`, and no new check
  // follows.
  expect([onFix.mock.calls.length, run.mock.calls.length]).toEqual([1, 1]);
  // The dialog has to become usable again after the failure.
  await vi.waitFor(() => expect((find('Revérifier') as HTMLButtonElement).disabled).toBe(false));
});

test('a check that takes long tells how far it is', async () => {
  const { host, run, find, shown } = open([]);
  await shown('0 conforme(s)');
  // Filled in by the promise below, so that the test decides when the check ends.
  let end = () => {};
  run.mockImplementation(async (_signal, onProgress) => {
    // The interval passes 3 and 4 on to `onProgress`, and 3 of 4 gives the 0.75 expected below.
    // Repeating it covers a dialog that doesn't show the first call.
    const clock = setInterval(onProgress, 50, 3, 4);
    await new Promise<void>(resolve => (end = resolve));
    clearInterval(clock);
    return [];
  });
  find('Revérifier')?.click();
  await vi.waitFor(() => expect(host.querySelector('progress')?.position).toBe(0.75));
  end();
  await vi.waitFor(() => expect(host.querySelector('progress')).toBeNull());
});

test('a skipped check that fails still keeps the document from declaring itself accessible', async () => {
  // Holds three cases at once: a known id, an id that no check bears, and a flag that is not a
  // boolean.
  localStorage.setItem(OPTIONS_KEY, '{"skip":["fonts","gone"],"showAtStart":"yes"}');
  const { shown, box } = open([line('fonts', 'fail', 'fonts')], true);
  // The failed check is counted as information, since it was not asked for.
  await shown('0 non conforme(s) · 0 à surveiller · 0 conforme(s) · 1 information(s)');
  // Although `pdfua` is passed as true, the box is neither ticked nor open to a click: the
  // declaration goes by the real result, not by the one shown.
  expect([box()?.checked, box()?.disabled]).toEqual([false, true]);
  expect(parseCheckerOptions(localStorage.getItem(OPTIONS_KEY))).toEqual({ skip: ['fonts'], showAtStart: false });
});

test('who wants to choose first is asked, and nothing is checked before', async () => {
  localStorage.setItem(OPTIONS_KEY, '{"showAtStart":true}');
  const { run, find, shown, onClose } = open([line('fonts', 'ok')]);
  await shown('Polices incorporées');
  // `onClose` is a mock, so the dialog stays drawn after it and « Vérifier » can still be clicked.
  find('Annuler')?.click();
  expect([run.mock.calls.length, onClose.mock.calls.length]).toEqual([0, 1]);
  find('Vérifier')?.click();
  await shown('1 conforme(s)');
});

test('descriptions stay in their dialog until the document takes them', async () => {
  // Refuses by default; a single acceptance is set further down.
  const onApply = vi.fn(async () => false);
  const onClose = vi.fn();
  const load = async () => [{ page: 1, index: 0, alt: 'Blason' }];
  const host = draw(playWindow().app, <AltTextDialog mayDecorate load={load} onApply={onApply} onClose={onClose} />);
  await vi.waitFor(() => expect(host.textContent).toContain('Page 2, image 1'));
  const apply = [...host.querySelectorAll('button')].find(({ textContent }) => textContent === 'Appliquer');
  apply?.click();
  await vi.waitFor(() => expect(onApply).toHaveBeenCalledWith([{ page: 1, index: 0, alt: 'Blason' }]));
  // Checked after `onApply` was called, so the refusal and not a missing click is what keeps the
  // dialog open.
  expect(onClose).not.toHaveBeenCalled();
  onApply.mockResolvedValueOnce(true);
  apply?.click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
});

test('the logo of each page is described once; what is said of one of them later stays with it', async () => {
  const onApply = vi.fn(async () => true);
  const load = async (_: AbortSignal, show: ShowPreview) => {
    // Pages 0, 2 and 3 share a look, page 1 stands alone.
    const looks = ['logo', 'map', 'logo', 'logo'];
    for (const [page, look] of looks.entries()) show({ page, index: 0 }, new Blob([look]), look);
    return looks.map((_, page) => ({ page, index: 0, alt: '' }));
  };
  const host = draw(playWindow().app, <AltTextDialog mayDecorate load={load} onApply={onApply} onClose={vi.fn()} />);
  const fields = () => [...host.querySelectorAll<HTMLInputElement>('li .field input')];
  await vi.waitFor(() => expect(fields()).toHaveLength(4));
  const say = (at: number, text: string) => type(fields()[at] as HTMLInputElement, text);
  // Two steps, because followers must keep up while the user types: pages 2 and 3 go from empty to
  // « L » and on to « Logo ».
  for (const text of ['L', 'Logo']) await say(0, text);
  // Page 2 had only followed so far. With its first words of its own it leaves the group, and
  // pages 0 and 3 keep « Logo ».
  for (const text of ['Logo d', 'Logo doré']) await say(2, text);
  // Page 3 still has the same words as page 0 and none of its own, so it follows once more; page 2
  // doesn't.
  await say(0, 'Blason');
  expect(fields().map(({ value }) => value)).toEqual(['Blason', '', 'Logo doré', 'Blason']);
});
