import { dialogMembers } from '../../../bridge/dialogs';
import { editItems } from '../../editMenu/editMenu';
import { logError } from '../../journal/errorLog';
import { revealInFront } from '../revealInFront';
import { serve } from '../serve';
import type { Rect, Screen, Shell, ShellWindow, Size, View } from '../shell';

/** What the dialogs need of the desktop. */
export type Desk = Omit<Shell, 'dialogs'>;

/** A page that asks something, in a window of its own above its owner. */
export interface DialogWindow<Answer> {
  readonly view: View;
  readonly window: ShellWindow;
  /** The window below takes no input any more. */
  block(): void;
  /** Closes the dialog; only the first answer counts. */
  answer(value: Answer): void;
  /** Undefined when the dialog was closed or failed. */
  readonly answered: Promise<Answer | undefined>;
}
/** Whoever opens it blocks the owner: at once, or when what is typed there is for the dialog, once that has it. */
export type OpenDialog = <Answer>(asker: ShellWindow | null, title: string, page: string) => DialogWindow<Answer>;

/**
 * A page that has drawn nothing by then never will, and its owner must not stay blocked. On a busy computer it takes more
 * than 20 s, and what it has to say must not be lost.
 */
const DRAWING_LIMIT_MS = 60_000;
const SMALLEST: Size = { width: 508, height: 120 };

export function createDialogWindows(desk: Desk): OpenDialog {
  const open = new Map<View, { drawn(size: Size): void; cancel(): void }>();
  const above = new Map<ShellWindow, ShellWindow>();

  serve(desk, dialogMembers, {
    dialogDrawn: ({ view }, width, height) => open.get(view)?.drawn({ width, height }),
    cancelDialog: ({ view }) => open.get(view)?.cancel(),
  });

  return <Answer>(asker: ShellWindow | null, title: string, page: string): DialogWindow<Answer> => {
    const owner = topOf(asker, above);
    const window = desk.createWindow({ bounds: { x: 0, y: 0, ...SMALLEST }, ...(owner && { owner }) });
    const view = desk.createView();
    let settle: (value: Answer | undefined) => void;
    const answered = new Promise<Answer | undefined>(resolve => {
      settle = resolve;
    });

    const fail = (reason: string) => {
      logError({ source: 'boîte de dialogue', message: `« ${title} » n’a pas pu s’afficher`, detail: reason });
      end();
    };
    const timer = setTimeout(() => fail('sans réponse'), DRAWING_LIMIT_MS);
    const stops = [
      () => clearTimeout(timer),
      () => open.delete(view),
      view.onEditMenu(target => target.editable && view.popUpMenu(editItems(view, target))),
      view.onLoadFailed(fail),
      view.onGone(fail),
      view.onClosed(() => end()),
      window.onClosed(() => end()),
      // The system's close button also works on a dialog that is itself blocked by another one.
      window.onCloseAsked(() => (above.has(window) ? above.get(window)?.raise() : end())),
      desk.onLost(() => end()),
    ];
    if (owner) {
      above.set(owner, window);
      stops.push(
        () => above.delete(owner),
        owner.onClosed(() => end()),
        owner.onFocused(() => window.visible && window.raise()),
      );
    }

    let ended = false;
    function end(value?: Answer) {
      if (ended) return;
      ended = true;
      for (const stop of stops) stop();
      // Unblocked first: the system gives the keyboard to no blocked window, but to another program.
      if (owner?.alive) owner.setBlocked(false);
      window.destroy();
      if (owner?.alive && owner.visible) owner.raise();
      settle(value);
    }

    async function drawn(size: Size) {
      clearTimeout(timer);
      // The system hides what belongs to a minimised window.
      if (owner?.visible && (await owner.state()) === 'minimized') owner.raise();
      const place = await placeOver(desk, owner, size);
      if (ended) return;
      window.place(place);
      if (window.visible) return;
      if (owner) window.reveal();
      else void revealInFront(window);
    }

    open.set(view, { drawn: size => void drawn(size).catch(error => fail(String(error))), cancel: () => end() });
    window.setTitle(title);
    window.add(view);
    window.show(view);
    if (asker && !asker.alive) end();
    else view.load(page);
    const block = () => {
      if (!ended && owner?.alive) owner.setBlocked(true);
    };
    return { view, window, block, answer: end, answered };
  };
}

/** A window has one dialog at a time: what is asked meanwhile stands above that dialog. */
function topOf(asker: ShellWindow | null, above: ReadonlyMap<ShellWindow, ShellWindow>): ShellWindow | null {
  const next = asker && above.get(asker);
  return next ? topOf(next, above) : asker;
}

async function placeOver(desk: Desk, owner: ShellWindow | null, size: Size): Promise<Rect> {
  const screens = await desk.screens();
  if (owner) return centredOver(await owner.bounds(), size, screens);
  const pointer = await desk.pointer();
  const screen = screens.find(({ bounds }) => holds(bounds, pointer.x, pointer.y)) ?? screens[0];
  return centredOver(screen?.workArea ?? { x: 0, y: 0, ...size }, size, screens);
}

/** Centred over a place, but whole on the screen where the middle of that place is. */
export function centredOver(place: Rect, wished: Size, screens: readonly Screen[]): Rect {
  const middleX = place.x + place.width / 2;
  const middleY = place.y + place.height / 2;
  const screen =
    screens.find(({ bounds }) => holds(bounds, middleX, middleY)) ?? screens.find(({ primary }) => primary);
  const area = screen?.workArea ?? place;
  const width = Math.min(Math.max(Math.ceil(wished.width) || 0, SMALLEST.width), area.width);
  const height = Math.min(Math.max(Math.ceil(wished.height) || 0, SMALLEST.height), area.height);
  const within = (start: number, from: number, room: number) =>
    Math.round(Math.min(Math.max(start, from), from + room));
  return {
    x: within(middleX - width / 2, area.x, area.width - width),
    y: within(middleY - height / 2, area.y, area.height - height),
    width,
    height,
  };
}

const holds = (area: Rect, x: number, y: number) =>
  x >= area.x && x < area.x + area.width && y >= area.y && y < area.y + area.height;
