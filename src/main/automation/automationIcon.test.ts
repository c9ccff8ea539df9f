/*
 * Plays the status icon with fake windows and pages, and compares what it shows and which commands
 * arrive at which tab. `play` opens the tabs, waits until their interfaces are ready and connects
 * the handlers to a recording status area. Each look of the icon is appended to one list, whose
 * last item is what the user would see now. Pages then report their state through the shell, as
 * real ones do.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FakeView } from '../../../test/fakeShell';
import { playWindows } from '../../../test/playWindows';
import { temporaryProfile } from '../../../test/temporaryFolder';
import { type AutomationState, automationMembers } from '../../bridge/automation';
import { serve } from '../shell/serve';
import type { IconLook, Notice } from '../system/statusIcon/statusIcon';
import { createAutomationIcon } from './automationIcon';

temporaryProfile();
// Only these two are faked, for the time a tab has to take over. Whatever else the shell waits for
// goes on as usual.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

/**
 * A folder that is watched with nothing to do, unless the counts say otherwise.
 */
const watch = (counts: object = {}) => ({ paused: false, waiting: 0, running: 0, failed: 0, ...counts });

/** Tabs, and the corner near the clock. */
async function play(strip: string) {
  const played = playWindows();
  await played.open(strip);
  await Promise.all(played.shell.views.map(view => played.shell.ask(view, 'interfaceReady')));
  const looks: IconLook[] = [];
  const notices: Notice[] = [];
  let icons = 0;
  const status = {
    addIcon(look: IconLook) {
      icons++;
      looks.push(look);
      return { change: (next: IconLook) => void looks.push(next), remove: () => void looks.push(GONE) };
    },
    notify: (notice: Notice) => void notices.push(notice),
  };
  const { shell, windows } = played;
  const showProgram = () => windows.openFromExplorer([]);
  serve(shell, automationMembers, createAutomationIcon({ status, windows, showProgram }));
  // Empty as long as there was no icon. Separators are dropped, since they have neither label nor
  // action.
  const menu = () => (looks.at(-1)?.menu ?? []).filter(item => item !== 'separator');
  return {
    ...played,
    notices,
    icons: () => icons,
    tell: (page: FakeView, state: Partial<AutomationState>) => shell.ask(page, 'setAutomationTray', state),
    notify: (page: FakeView, text: string) => shell.ask(page, 'automationNotify', 'Nouvelle numérisation', text),
    tooltip: () => looks.at(-1)?.tooltip.replace('Ostrel PDF — ', ''),
    // Uses the newest look, as the action of an earlier one could belong to a former state.
    click: () => looks.at(-1)?.onClick(),
    menu: () => menu().map(({ label }) => label),
    choose: (label: string) =>
      menu()
        .find(item => item.label === label)
        ?.run(),
    // The commands this page was told to run, in the order in which they came.
    commands: (page: FakeView) => page.told.flatMap(({ name, values }) => (name === 'onRunCommand' ? values : [])),
  };
}
/**
 * Recorded when the icon is removed. It may stand below `play`, which reads it only once a test
 * runs.
 */
const GONE: IconLook = { tooltip: 'gone', menu: [], onClick() {} };

const WATCH_MENU = ['Tâches du dossier surveillé…', 'Suspendre la surveillance'];
// The first row has nothing to show, so no icon is made. In the fifth, the missing numbers and the
// text 'x' count as 0, which leaves just the 3 waiting. In the sixth, the pause hides the one that
// is running.
test.each<[state: Partial<Record<keyof AutomationState, unknown>>, tooltip: string | undefined, menu: string[]]>([
  [{}, undefined, []],
  [{ inbox: true }, 'boîte de réception des numérisations', ['Boîte de réception des numérisations…']],
  [{ watch: watch() }, 'dossier surveillé actif', WATCH_MENU],
  [{ watch: watch({ running: 2, failed: 1 }) }, 'dossier surveillé : 2 en cours, 1 en échec', WATCH_MENU],
  [{ watch: { waiting: 3, failed: 'x' } }, 'dossier surveillé : 3 en attente', WATCH_MENU],
  [
    { watch: watch({ paused: true, running: 1 }), inbox: true },
    'dossier surveillé en pause',
    [WATCH_MENU[0] as string, 'Reprendre la surveillance', 'Boîte de réception des numérisations…'],
  ],
])('%j reads « %s »', async (state, tooltip, menu) => {
  const played = await play('[a]');
  await played.tell(played.page('a'), state as Partial<AutomationState>);
  expect([played.tooltip(), played.menu()]).toEqual([tooltip, tooltip ? [...menu, 'Afficher Ostrel PDF'] : []]);
});

test('what is chosen at the icon reaches the tab that does the work, which comes to the front', async () => {
  const { page, tell, notify, click, choose, commands, notices, strips, settle } = await play('a [b]');
  // Nobody owns the icon yet, so this notification is dropped, like the one of the other tab
  // below.
  await notify(page('a'), 'trop tôt');
  await tell(page('a'), { watch: watch(), inbox: true });
  await notify(page('b'), 'd’un autre');
  await notify(page('a'), 'scan.pdf');
  expect(notices.map(({ text }) => text)).toEqual(['scan.pdf']);

  choose('Afficher Ostrel PDF');
  await settle();
  // Showing the program brings the owner's tab forward without sending it a command.
  expect([strips(), commands(page('a'))]).toEqual(['[a] b', []]);
  click();
  choose('Suspendre la surveillance');
  notices[0]?.onClick?.();
  await settle();
  // The click leads to the tasks although the inbox is on too: the watched folder comes first.
  expect(commands(page('a'))).toEqual(['watchTasks', 'watchPause', 'scanInbox']);
});

test('the icon stays while another tab takes the work over, and goes if none does', async () => {
  const { shell, page, tell, click, commands, tooltip, icons, settle } = await play('a [b] c');
  await tell(page('a'), { watch: watch({ running: 2 }) });
  await shell.ask(page('a'), 'closeTab', page('a').id);
  // The counts of the closed tab are set to 0 until the next one reports its own, so the 2 running
  // are gone.
  expect(tooltip()).toBe('dossier surveillé actif');
  click();
  await settle();
  expect(commands(page('b'))).toEqual(['watchTasks']);
  await tell(page('b'), { watch: watch({ waiting: 4 }) });
  // Longer than the 40 s a tab has for taking over. The report of the second tab has stopped that
  // timer, and its look went to the same icon, so just one was ever added.
  vi.advanceTimersByTime(60_000);
  expect([tooltip(), icons()]).toEqual(['dossier surveillé : 4 en attente', 1]);

  // The tab after it does not want one.
  page('b').kill();
  // Nobody reports this time, so the icon goes once the 40 s are over.
  vi.advanceTimersByTime(100_000);
  expect(tooltip()).toBe('gone');
});

test('without a window the icon is gone, and a notification still opens the inbox', async () => {
  const { shell, windows, page, tell, notify, notices, tooltip, start, settle } = await play('[a]');
  await tell(page('a'), { inbox: true });
  await notify(page('a'), 'scan.pdf');
  await windows.closeAll();
  // No timer was advanced: without a page to pass the work on to, the icon goes at once.
  expect(tooltip()).toBe('gone');
  notices[0]?.onClick?.();
  await settle();
  const [next] = shell.views.slice(-1);
  // The command was sent before this view had started, and still has to reach it.
  await start(next as FakeView);
  expect(next?.lastTold('onRunCommand')).toEqual(['scanInbox']);
});
