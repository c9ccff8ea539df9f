import type { BuildOptions, BuildResult } from '../../../../core/build/build';
import { t } from '../../../i18n';
import type { BuildChoices } from '../../../pdf/building/buildDocument';
import type { ActionWindow } from '../../../window/appWindow';

/** Most saves are done before. */
const SOON_MS = 1000;

/**
 * The present document, as its file is to have it. When that takes long, the user sees how far it is and can cancel from
 * then on: Escape right after Ctrl+S is meant for something else.
 */
export async function buildToSave(
  app: ActionWindow,
  choices: BuildChoices & Omit<BuildOptions, 'extras' | 'passwords'>,
): Promise<BuildResult> {
  const ending = new AbortController();
  const onPage = app.track(t('Enregistrement'));
  const onThumbnail = app.track(t('Vignettes des pages…'));
  let isLong = false;
  let tell = () => {};
  const clock = setTimeout(() => {
    if (app.signal.aborted) return;
    isLong = true;
    app.signal.addEventListener('abort', () => ending.abort(app.signal.reason));
    tell();
  }, SOON_MS);
  try {
    return await app.doc.build(undefined, {
      ...choices,
      signal: ending.signal,
      onProgress(done, total, what) {
        tell = () => (what === 'thumbnails' ? onThumbnail : onPage)(done, total);
        if (isLong) tell();
      },
    });
  } finally {
    clearTimeout(clock);
  }
}
