import { isProtected } from '../../../core/protection/security';
import { t } from '../../i18n';
import { layerStatesOf, passwordsOf } from '../../pdf/buildDocument';
import type { Sheets } from '../../pdf/printing/sheetMaker';
import { startSheetMaker } from '../../pdf/printing/sheetsInWorker';
import { baseName, documentState } from '../../state/document';
import type { AppWindow } from '../../window/appWindow';
import { watch } from '../../window/slices';
import type { PrintChoice } from './printChoice';

interface SheetChoices {
  /** Only so many faces are written. */
  first?: number;
  /** As the document is: for what leaves the program. */
  secured?: boolean;
  signal?: AbortSignal;
}

interface KeptBuild {
  key: string;
  revision: object;
  maker: Promise<ReturnType<typeof startSheetMaker>>;
  end(): void;
}

let kept: KeptBuild | undefined;

/** The PDF of what is printed, a page for each face. One build of the document serves as long as its pages are the same. */
export async function printBytes(
  app: AppWindow,
  choice: PrintChoice,
  { first, secured, signal }: SheetChoices = {},
): Promise<Sheets> {
  const { comments, fieldsOnly = false, pages, dpi, direct, ...layout } = choice;
  const { revision } = app.get(documentState);
  const key = JSON.stringify([pages, await shownLayers(app)]);
  signal?.throwIfAborted();
  if (kept?.key !== key || kept.revision !== revision) {
    kept?.end();
    kept = startBuild(app, pages, key);
  }
  const maker = await kept.maker;
  signal?.throwIfAborted();
  return maker.make({ layout, comments, fieldsOnly, first, protection: secured ? protectionOf(app) : undefined });
}

function protectionOf(app: AppWindow) {
  const { extras, sources } = app.get(documentState);
  const { security, certificates } = extras;
  // Never in the clear instead.
  if (certificates) throw new Error(t('Chiffrement par certificat non disponible ici.'));
  return isProtected(security) ? { security, passwords: [...passwordsOf(sources).values()] } : undefined;
}

/** For the key: what the screen hides isn't printed. */
const shownLayers = async (app: AppWindow) =>
  [...(await layerStatesOf(app.get(documentState).sources))].map(([id, states]) => [id, [...states]]);

function startBuild(app: AppWindow, numbers: readonly number[], key: string): KeptBuild {
  const { pages, revision } = app.get(documentState);
  const ending = new AbortController();
  const forget = () => {
    ending.abort();
    unwatch();
    if (kept === build) kept = undefined;
  };
  const build: KeptBuild = { key, revision, maker: start(), end: forget };
  const unwatch = watch(
    app,
    documentState,
    state => state.revision,
    now => now !== revision && forget(),
  );
  build.maker.catch(forget);
  return build;

  async function start() {
    const chosen = numbers.flatMap(number => pages[number - 1] ?? []);
    const { bytes } = await app.doc.build(chosen, {
      plain: true,
      keepLayerState: true,
      title: app.get(baseName),
      signal: ending.signal,
    });
    ending.signal.throwIfAborted();
    const maker = startSheetMaker(bytes, forget);
    ending.signal.addEventListener('abort', () => maker.end());
    return maker;
  }
}
