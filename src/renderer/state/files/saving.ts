import { fileName } from '../../../shared/fileName';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { loadDocOptions } from './docOptions';

export interface SaveNoticeState {
  kind: 'saving' | 'saved' | 'wait';
  name: string;
  /** Another for each notice. */
  id: number;
}

export interface SaveErrorInfo {
  message: string;
  location?: string;
  /** Where the former file was set aside; the message says so. */
  backup?: string;
  /** The file was the open document, whose changes are still unsaved. */
  document?: boolean;
  retry?(): void;
  saveAs?(): void;
}

export const savingUi = defineSlice({
  notice: null as SaveNoticeState | null,
  error: null as SaveErrorInfo | null,
  /** Set by the flow that saves the document, which reports its failure itself. */
  savingDocument: false,
  underWay: 0,
  slowTimer: undefined as ReturnType<typeof setTimeout> | undefined,
});

/** The window shows that a file is being written. */
export const isSavingLong = derive(
  ({ get }) => [get(savingUi).notice],
  notice => notice?.kind === 'saving',
);

/** A save that is quicker only says that it is done. */
const SLOW_MS = 500;
const SHOWN_MS = 2500;

let lastId = 0;

function show(app: AppWindow, kind: SaveNoticeState['kind'], location = '') {
  const notice = { kind, name: fileName(location), id: ++lastId };
  app.set(savingUi, { notice });
  if (kind === 'saving') return;
  setTimeout(() => app.get(savingUi).notice === notice && app.set(savingUi, { notice: null }), SHOWN_MS);
}

function stopWaiting(app: AppWindow) {
  clearTimeout(app.get(savingUi).slowTimer);
  app.set(savingUi, { slowTimer: undefined });
}

/** What the banner under the ribbon says of saves. */
export const saveNotice = (app: AppWindow) => ({
  /** Gives what to call at its end, whether it has succeeded or not. */
  begin(location: string) {
    const { underWay, slowTimer } = app.get(savingUi);
    app.set(savingUi, {
      underWay: underWay + 1,
      slowTimer: slowTimer ?? setTimeout(() => show(app, 'saving', location), SLOW_MS),
    });
    let ended = false;
    return () => {
      if (ended) return;
      ended = true;
      const { underWay, notice } = app.get(savingUi);
      app.set(savingUi, { underWay: underWay - 1 });
      if (underWay > 1) return;
      stopWaiting(app);
      if (notice?.kind === 'saving') app.set(savingUi, { notice: null });
    };
  },
  saved(location: string) {
    // This save must not be taken for the end of another that is still being written.
    if (app.get(savingUi).underWay) return;
    stopWaiting(app);
    if (loadDocOptions().saveNotice) show(app, 'saved', location);
    else app.set(savingUi, { notice: null });
  },
  /** A save was asked for while another action runs. */
  wait() {
    const { underWay, savingDocument } = app.get(savingUi);
    if (!underWay && !savingDocument) show(app, 'wait');
  },
});
