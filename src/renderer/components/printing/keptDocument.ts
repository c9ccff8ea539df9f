// One document is kept ready for printing, since every setting that is tried lays it out anew.
import type { Pages } from '../../../core/document/pageList';
import type { Off } from '../../../shared/signal';
import { fontRoom } from '../../pdf/answers/fontRoom';
import { layerStatesOf } from '../../pdf/building/buildDocument';
import { holdSharedWorker } from '../../pdf/opening/engine';
import { startSheetMaker } from '../../pdf/printing/sheetsInWorker';
import { nextTask } from '../../pdf/workers/nextTask';
import { unlessAborted } from '../../pdf/workers/unlessAborted';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import { watch } from '../../window/slices';
import type { PrintChoice, PrintedDocument } from './printChoice';
import { printedFile } from './printedFile';

type Maker = ReturnType<typeof startSheetMaker>;

interface Kept {
  key: string;
  revision: object;
  maker: Promise<Maker>;
  isReady: boolean;
  users: number;
  end: Off;
}

/** Who has closed the dialog may soon print once more. */
const PATIENCE_MS = 30_000;
/** Between the end of the dialog and its print. */
const GAP_MS = 1000;

let kept: Kept | undefined;
let dialogs = 0;

/** The document and the engine of its preview stay ready until the result is called, and for a while after that. */
export function keepReady(): Off {
  dialogs++;
  const held = holdSharedWorker();
  // To make the frame for its drawings takes long, and the sheets are not written yet.
  void held.then(nextTask).then(fontRoom);
  return () => {
    dialogs--;
    if (kept) settle(kept);
    setTimeout(async () => (await held)(), PATIENCE_MS);
  };
}

interface Ends {
  /** Aborted when the same document is soon laid out anew. */
  superseded?: AbortSignal | undefined;
  /** Aborted when the worker has nothing to finish. */
  cancelled: AbortSignal;
}

/** Has the pages of a choice laid out, with the layers that the window shows now. What began goes on when they change. */
export async function withSheetMaker<Result>(
  app: AppWindow,
  { pages: numbers, document = app.get(documentState) }: Pick<PrintChoice, 'pages' | 'document'>,
  work: (maker: Maker) => Promise<Result>,
  { superseded, cancelled }: Ends,
): Promise<Result> {
  const signal = superseded ? AbortSignal.any([superseded, cancelled]) : cancelled;
  const { pages, sources, revision } = document;
  const chosen = numbers.flatMap(number => pages[number - 1] ?? []);
  // What the screen hides isn't printed.
  const layers = await layerStatesOf(sources);
  signal.throwIfAborted();
  const key = JSON.stringify([numbers, Array.from(layers, ([id, states]) => [id, [...states]])]);
  // The document may have changed while we waited.
  const isPresent = app.get(documentState).revision === revision;
  const used =
    isPresent && kept?.key === key && kept.revision === revision ? kept : prepare(app, key, document, chosen);
  if (isPresent) replaceWith(used);
  used.users++;
  try {
    return await unlessAborted(signal, used.maker.then(work));
  } finally {
    used.users--;
    if (cancelled.aborted && used.users === 0) used.end();
    else settle(used);
  }
}

function replaceWith(next: Kept) {
  const former = kept;
  kept = next;
  if (former && former !== next) settle(former);
}

/** Ends what nobody needs any more. */
function settle(own: Kept) {
  if (own.users > 0) return;
  if (own !== kept) return own.end();
  if (dialogs > 0) return;
  const isUnused = () => own.users === 0 && dialogs === 0;
  setTimeout(() => isUnused() && own.end(), own.isReady ? PATIENCE_MS : GAP_MS);
}

function prepare(app: AppWindow, key: string, document: PrintedDocument, chosen: Pages) {
  const { revision } = app.get(documentState);
  const ending = new AbortController();
  const { signal } = ending;
  async function start() {
    const maker = startSheetMaker(end);
    signal.addEventListener('abort', maker.end);
    const file = await printedFile(app, document, chosen, signal);
    signal.throwIfAborted();
    maker.take(file);
    own.isReady = true;
    return maker;
  }
  function leave() {
    // A newer one may have come meanwhile.
    if (kept === own) kept = undefined;
    unwatch();
  }
  function end() {
    leave();
    ending.abort();
  }
  const own: Kept = { key, revision, isReady: false, users: 0, end, maker: start() };
  const unwatch = watch(
    app,
    documentState,
    state => state.revision,
    now => {
      if (now === revision) return;
      leave();
      settle(own);
    },
  );
  own.maker.catch(end);
  return own;
}
