import { t } from '../../../i18n';
import { editableDoc } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import { embeddedThumbnails } from '../../../state/pages/embeddedThumbnails';
import type { AppWindow } from '../../../window/appWindow';

export const openThumbnails = (app: AppWindow) =>
  app.run(t('vignettes'), async () => app.set(embeddedThumbnails, { count: await countInFile(app) }));

/** A protected file keeps those that it has, and one that can't be read has none to tell of. */
async function countInFile(app: AppWindow) {
  const [source] = app.get(documentState).sources;
  if (!source || source.encryption) return 0;
  try {
    const { countThumbnails } = await import('../../../../core/thumbnails/pageThumbnails');
    return countThumbnails(await editableDoc(source));
  } catch {
    return 0;
  }
}
