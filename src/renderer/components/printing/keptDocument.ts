import type { PageRef } from '../../../core/document/pageRef';
import { layerStatesOf, passwordsOf } from '../../pdf/buildDocument';
import { copyOf } from '../../pdf/engine';
import type { PrintedFile } from '../../pdf/printing/sheetMaker';
import { startSheetMaker } from '../../pdf/printing/sheetsInWorker';
import { baseName, documentState } from '../../state/document';
import type { AppWindow } from '../../window/appWindow';
import { watch } from '../../window/slices';

type Maker = ReturnType<typeof startSheetMaker>;

interface Kept {
  key: string;
  revision: object;
  maker: Promise<Maker>;
  end(): void;
}

let kept: Kept | undefined;

/**
 * What lays out these pages, numbered from 1, as the window shows them. It serves every preview and print until the
 * document changes, other pages are wanted, or nobody has asked for a while.
 */
export async function sheetMakerFor(app: AppWindow, numbers: readonly number[]): Promise<Maker> {
  const { pages, sources, revision } = app.get(documentState);
  const chosen = numbers.flatMap(number => pages[number - 1] ?? []);
  // What the screen hides isn't printed.
  const layers = await layerStatesOf(sources);
  const key = JSON.stringify([numbers, Array.from(layers, ([id, states]) => [id, [...states]])]);
  if (kept?.key !== key || kept.revision !== revision) {
    kept?.end();
    kept = keep(app, key, revision, signal => printedFile(app, chosen, signal));
  }
  return kept.maker;
}

function keep(app: AppWindow, key: string, revision: object, prepare: (signal: AbortSignal) => Promise<PrintedFile>) {
  const ending = new AbortController();
  const { signal } = ending;
  async function start() {
    const file = await prepare(signal);
    signal.throwIfAborted();
    const maker = startSheetMaker(file, end);
    signal.addEventListener('abort', maker.end);
    return maker;
  }
  function end() {
    ending.abort();
    unwatch();
    // A newer one may have come meanwhile.
    if (kept === own) kept = undefined;
  }
  const own: Kept = { key, revision, maker: start(), end };
  const unwatch = watch(
    app,
    documentState,
    state => state.revision,
    now => now !== revision && end(),
  );
  own.maker.catch(end);
  return own;
}

async function printedFile(app: AppWindow, pages: readonly PageRef[], signal: AbortSignal): Promise<PrintedFile> {
  const source = fileOf(app, pages);
  if (!source) {
    const title = app.get(baseName);
    return app.doc.build(pages, { plain: true, keepLayerState: true, title, signal });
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
  return pristine && isWhole && !isMarked && source && !source.damaged && !source.hasXfa ? source : undefined;
}
