// One document is kept ready for printing, since every setting that is tried lays it out anew.
import type { PageRef } from '../../../core/document/pageRef';
import type { Off } from '../../../shared/signal';
import { layerStatesOf, passwordsOf } from '../../pdf/buildDocument';
import { copyOf } from '../../pdf/engine';
import type { PrintedFile } from '../../pdf/printing/sheetMaker';
import { startSheetMaker } from '../../pdf/printing/sheetsInWorker';
import { unreadPages, withoutPictured } from '../../pdf/printing/unreadPages';
import { baseName, documentState } from '../../state/document';
import type { AppWindow } from '../../window/appWindow';
import { watch } from '../../window/slices';
import type { PrintChoice } from './printChoice';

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

/** The document stays ready until the result is called, and for a moment after that. */
export function keepReady(): Off {
  dialogs++;
  return () => {
    dialogs--;
    if (kept) settle(kept);
  };
}

/** Has the pages of a choice laid out, with the layers that the window shows now. What began goes on when they change. */
export async function withSheetMaker<Result>(
  app: AppWindow,
  { pages: numbers, document = app.get(documentState) }: Pick<PrintChoice, 'pages' | 'document'>,
  work: (maker: Maker) => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  const { pages, sources, revision } = document;
  const chosen = numbers.flatMap(number => pages[number - 1] ?? []);
  // What the screen hides isn't printed.
  const layers = await layerStatesOf(sources);
  signal?.throwIfAborted();
  const key = JSON.stringify([numbers, Array.from(layers, ([id, states]) => [id, [...states]])]);
  // The document may have changed while we waited.
  const isPresent = app.get(documentState).revision === revision;
  const used = isPresent && kept?.key === key && kept.revision === revision ? kept : prepare(app, key, chosen);
  if (isPresent) replaceWith(used);
  used.users++;
  try {
    return await Promise.race([used.maker.then(work), failedBy(signal)]);
  } finally {
    used.users--;
    settle(used);
  }
}

const failedBy = (signal?: AbortSignal) =>
  new Promise<never>((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));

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

function prepare(app: AppWindow, key: string, pages: readonly PageRef[]) {
  const { revision } = app.get(documentState);
  const ending = new AbortController();
  const { signal } = ending;
  async function start() {
    const file = await printedFile(app, pages, signal);
    signal.throwIfAborted();
    const maker = startSheetMaker(file, end);
    signal.addEventListener('abort', maker.end);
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

async function printedFile(app: AppWindow, pages: readonly PageRef[], signal: AbortSignal): Promise<PrintedFile> {
  const source = fileOf(app, pages);
  if (!source) {
    const title = app.get(baseName);
    const unread = await unreadPages(pages, app.doc.source);
    const written = pages.map((page, index) => (unread?.pages.has(index) ? withoutPictured(page) : page));
    const { bytes } = await app.doc.build(written, { plain: true, keepLayerState: true, isPrint: true, title, signal });
    return { bytes, unread };
  }
  const layers = await layerStatesOf([source]);
  return {
    bytes: await copyOf(source.bytes),
    password: passwordsOf([source]).get(source.id),
    layers: layers.get(source.id),
  };
}

/** The file that holds exactly these pages: nothing has to be built. */
function fileOf(app: AppWindow, chosen: readonly PageRef[]) {
  const { pristine, pages, sources } = app.get(documentState);
  const [source] = sources;
  const isWhole = chosen.length === pages.length && chosen.every((page, index) => page === pages[index]);
  // Only a build takes out what is marked for redaction.
  const isMarked = pages.some(page => page.redactions.length > 0);
  return pristine && isWhole && !isMarked && source && !source.damaged ? source : undefined;
}
