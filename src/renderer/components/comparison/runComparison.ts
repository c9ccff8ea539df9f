import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { compareWithDocument } from '../../pdf/comparison/compareWithDocument';
import { describeLoadError, isPasswordError } from '../../pdf/opening/describeLoadError';
import { type Compared, comparison, NO_OUTCOME } from '../../state/comparison/comparison';
import { documentState, sourceLookup } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import { derive, during, watch } from '../../window/slices';
import { keepPlace } from './keepPlace';

/** Typing gives a new document every few letters. */
const PAUSE_MS = 700;

/** What the user wants to be compared now. */
const wanted = derive(
  ({ get }) => [
    get(comparison).reference,
    get(comparison).options,
    get(comparison).stopped,
    get(documentState).pages,
    // Answers of forms, headers and watermarks are text too.
    get(documentState).extras,
    get(documentState).edition,
    get(documentState).arriving,
  ],
  (reference, options, stopped, pages, extras, edition, arriving): Compared | null =>
    reference && !stopped && !arriving && pages.length ? { reference, options, pages, extras, edition } : null,
);

/** What has been found stays. */
export const stopComparison = (app: AppWindow) =>
  app.set(comparison, { stopped: true, running: false, note: t('Comparaison arrêtée.') });

/** Keeps the list true to the document, for as long as the panel is there. */
export function followDocument(app: AppWindow) {
  return allOff(
    watch(
      app,
      documentState,
      ({ edition }) => edition,
      edition => forgetOther(app, edition),
    ),
    during(
      app,
      wanted,
      asked => asked,
      (asked, signal) => void run(app, asked, signal),
    ),
    () => app.set(comparison, { running: false }),
  );
}

/** Another document has been opened here since: its versions are others. */
function forgetOther(app: AppWindow, edition: number) {
  const { compared, reference } = app.get(comparison);
  if (!compared || compared.edition === edition) return;
  app.set(comparison, { ...NO_OUTCOME, note: '', ...(reference === compared.reference && { reference: null }) });
}

async function run(app: AppWindow, asked: Compared, signal: AbortSignal) {
  const { outcome: before, compared } = app.get(comparison);
  const isSame = (...names: (keyof Compared)[]) => names.every(name => compared?.[name] === asked[name]);
  // The panel has been away, and nothing has happened meanwhile.
  if (before && isSame('reference', 'options', 'pages', 'extras'))
    return app.set(comparison, { running: false, note: '' });
  if (!isSame('reference')) app.set(comparison, NO_OUTCOME);
  app.set(comparison, { running: true, note: '' });
  if (isSame('reference', 'options')) await new Promise(resolve => setTimeout(resolve, PAUSE_MS));
  if (signal.aborted) return;

  const { reference, options, pages, extras } = asked;
  try {
    const outcome = await compareWithDocument(pages, id => app.get(sourceLookup)(id), reference, options, {
      signal,
      present: { extras, opened: app.get(documentState).opened },
      onProgress: note => signal.aborted || app.set(comparison, { note }),
    });
    if (signal.aborted) return;
    const { outcome: last, compared: lastCompared, active, from } = app.get(comparison);
    const place =
      last && lastCompared
        ? keepPlace({ outcome: last, pages: lastCompared.pages }, { outcome, pages }, { active, from })
        : { active: null, from: 0 };
    app.set(comparison, { outcome, compared: asked, ...place, note: '', running: false });
  } catch (error) {
    if (signal.aborted) return;
    const note = isPasswordError(error)
      ? t('Ce document est protégé par un mot de passe : retirez la protection avant de le comparer.')
      : t('Comparaison impossible : {x}', { x: describeLoadError(error) });
    // What is known of the reference holds: an edit tries again.
    app.set(comparison, { ...NO_OUTCOME, compared: asked, note, running: false });
  }
}
