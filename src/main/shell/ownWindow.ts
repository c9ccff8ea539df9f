import { Signal } from '../../shared/signal';
import { centredOver } from './dialogs/dialogWindows';
import { revealInFront } from './revealInFront';
import type { Rect, Screen, Shell, ShellWindow, Size, View } from './shell';

interface OwnWindowAsk {
  page: string;
  query?: Readonly<Record<string, string>>;
  size: Size;
  /** As small as the user can make it. */
  minimum?: Size;
  /** The new window comes over this one, which goes on working; over the main screen without. */
  owner?: ShellWindow | null;
  isQuiet?: boolean;
  /** The user has not asked for it in the program, but works in another one. */
  comesByItself?: boolean;
  /** Where it stands, from the place of its owner or that of the main screen. */
  place?(over: Rect, size: Size, screens: readonly Screen[]): Rect;
  /** What its close button does, in place of closing it. */
  onCloseAsked?(view: View, close: () => void): void;
}

export type OwnWindow = ReturnType<typeof openOwnWindow>;

/** A small window for one page. It is shown once that has loaded, and closes when it fails. */
export function openOwnWindow(shell: Shell, ask: OwnWindowAsk) {
  const {
    page,
    query,
    size,
    minimum,
    owner,
    isQuiet = false,
    place = centredOver,
    onCloseAsked = (_, close) => close(),
  } = ask;
  const window = shell.createWindow({
    bounds: { x: 0, y: 0, ...size },
    ...(minimum && { minimum }),
    ...(owner && { owner }),
    isQuiet,
  });
  const view = shell.createView();
  const shown = new Signal();
  const failed = new Signal<[reason: string]>();

  function close() {
    if (window.alive) window.destroy();
  }
  function fail(reason: string) {
    failed.emit(reason);
    close();
  }
  async function show() {
    const screens = await shell.screens();
    const over = owner?.alive ? await owner.bounds() : (screens.find(({ primary }) => primary) ?? screens[0])?.workArea;
    if (!window.alive) return;
    if (over) window.place(place(over, size, screens));
    if (ask.comesByItself) void revealInFront(window);
    else window.reveal();
    shown.emit();
  }

  view.onLoaded(() => void show().catch(error => fail(String(error))));
  view.onLoadFailed(fail);
  view.onGone((reason, code) => fail(`${reason}, code ${code}`));
  // Whatever the core closes is no longer alive by then.
  view.onClosed(() => window.alive && !shell.ending && fail('closed by the browser'));
  window.onCloseAsked(() => onCloseAsked(view, close));
  if (owner) window.onClosed(owner.onClosed(close));
  window.setTitle('Ostrel PDF');
  window.add(view);
  window.show(view);
  view.load(page, query);
  return { window, view, close, onShown: shown.on, onFailed: failed.on };
}
