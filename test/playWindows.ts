import { posix } from 'node:path';
import { vi } from 'vitest';
import { documentMembers } from '../src/bridge/documents';
import { followWindowMembers } from '../src/bridge/followWindows';
import { type TabsState, tabMembers } from '../src/bridge/tabs';
import { windowMembers } from '../src/bridge/window';
import { createCrashWindow } from '../src/main/journal/crashWindow';
import { serve } from '../src/main/shell/serve';
import type { View } from '../src/main/shell/shell';
import type { Frame, WindowNeeds } from '../src/main/windows/records';
import { createWindows } from '../src/main/windows/windows';
import { FakeShell, type FakeView, type FakeWindow } from './fakeShell';

/** The document windows on a desktop in memory. Tests play the user and the pages; a tab has the number of its view until a crash window takes one. */
export function playWindows(needs: Partial<WindowNeeds> = {}) {
  const shell = new FakeShell();
  const windows = createWindows({
    shell,
    readPdf: async path => ({ path, name: posix.basename(path), bytes: new Uint8Array([1]) }),
    isPrinting: () => false,
    copyOf: async () => undefined,
    setupSpellcheck() {},
    startupPrefs: { path: '', read: () => ({}), update() {} },
    safeMode: false,
    crashes: createCrashWindow(shell),
    saveReport: async () => null,
    relaunch: async () => {},
    ...needs,
  });
  serve(shell, followWindowMembers, windows.followHandlers);
  serve(shell, tabMembers, windows.tabHandlers);
  serve(shell, documentMembers, windows.documentHandlers);
  serve(shell, windowMembers, windows.windowHandlers);

  /** Pages that have just told their user something about a document without changes. */
  const telling = new Set<View>();
  /** Pages that are busy, and don't answer yet. */
  const silent = new Set<View>();
  const { createView } = shell;
  shell.createView = () => {
    const view = createView.call(shell);
    const { tell } = view;
    view.tell = (name, ...values) => {
      tell.call(view, name, ...values);
      if (values[0] === 'join' && !silent.has(view)) void shell.ask(view, 'changesKept', 'join', !telling.delete(view));
    };
    return view;
  };

  const stateOf = (page: FakeView) => page.lastTold('onTabsChanged')?.[0] as TabsState;

  /** The page loads and asks for its documents. */
  async function start(page: FakeView) {
    page.loaded.emit();
    return shell.ask(page, 'initialDocuments');
  }

  return {
    shell,
    windows,
    telling,
    silent,
    start,
    /** The page has drawn a document. */
    async show(page: View, title: string, dirty = false) {
      await shell.ask(page, 'setDirty', dirty, title, true, `/${title}`);
      await shell.ask(page, 'tabReady');
    },
    /** The page does what it was last asked to do with its changes; `kept` says whether that has come to its end. */
    async keep(title: string, kept = true) {
      const page = await vi.waitFor(() => this.page(title));
      const how = await vi.waitFor(() => {
        const [wanted] = page.lastTold('onKeepChanges') ?? [];
        return wanted && wanted !== 'join' ? wanted : Promise.reject(new Error('not asked'));
      });
      if (kept) await this.show(page, title);
      await shell.ask(page, 'changesKept', how, kept);
    },
    /** A window with a document for each word; * marks unsaved changes, [] the tab shown. */
    async open(strip: string) {
      const frame = windows.newFrame() as Frame & { win: FakeWindow };
      for (const word of strip.split(' ')) {
        const view = windows.addTab(frame).view as FakeView;
        await start(view);
        await this.show(view, word.replace(/[[\]*]/g, ''), word.includes('*'));
      }
      const shown = frame.tabs[strip.split(' ').findIndex(word => word.startsWith('['))];
      if (shown) windows.activate(frame, shown);
      await this.settle();
      return frame;
    },
    /** The tab strips as the pages show them, in the notation of `open`, window after window. */
    strips: () =>
      shell.windows
        .flatMap(({ alive, shown }) => (alive && shown && shown.address !== 'plantage' ? [stateOf(shown).tabs] : []))
        .map(tabs =>
          tabs.map(({ title, dirty, active }) =>
            active ? `[${title}${dirty ? '*' : ''}]` : `${title}${dirty ? '*' : ''}`,
          ),
        )
        .map(words => words.join(' '))
        .join(' | '),
    /** The page whose tab has this title. */
    page(title: string): FakeView {
      const pages = windows.tabPages() as FakeView[];
      // In the order of the strips.
      const page = pages.find(view => {
        const neighbours = pages.filter(({ window }) => window === view.window);
        return stateOf(view)?.tabs[neighbours.indexOf(view)]?.title === title;
      });
      if (!page) throw new Error(`no tab shows ${title}`);
      return page;
    },
    /** Until everything that runs by itself has come to its end. */
    settle: () => new Promise(setImmediate),
  };
}
