/*
 * Turns images picked on disk into PDF pages, either as a new document or as pages put into the
 * current one. Both ways pick the files first and begin a named run only if there are some. Inside
 * the run they show progress, convert with the `a4` format under the run's own signal, and then
 * hand the result to the shared code for new documents or for added pages.
 */
import { IMAGE_EXTENSIONS } from '../../../core/creation/fileKinds';
import { insertionIndexAfterSelection } from '../../../core/document/pageList';
import { t } from '../../i18n';
import { createdFile } from '../../pdf/asPdf';
import { imageFilesToPdf } from '../../pdf/creation/images';
import { setStatus } from '../../state/frame/status';
import { selection } from '../../state/selection';
import type { AppWindow } from '../../window/appWindow';
import { pick } from '../../window/pick';
import { insertAdded } from '../files/incoming/addFiles';
import { finishCreated, tellCreated } from '../files/incoming/finishCreated';
import { openFiles } from '../files/opening/openDocuments';

const imagesFromDisk = (app: AppWindow, title: string) => pick(app).images(title, [...IMAGE_EXTENSIONS], true);

export async function createFromImages(app: AppWindow) {
  const files = await imagesFromDisk(app, t('Images à convertir en PDF'));
  const { length } = files;
  const [first] = files;
  // An empty pick ends here, before any run is begun; past this line `first` can lend its name and
  // location.
  if (!first) return;
  await app.run(t('images → PDF'), async app => {
    app.track(() => t('Conversion de {length} image(s)…', { length }))(0, length);
    const bytes = await imageFilesToPdf(files, 'a4', app.signal);
    // One image lends the PDF its own name, while three together are named Images; the location is
    // that of the first image either way.
    const made = createdFile(length === 1 ? first.name : 'Images', bytes, first.location);
    const { file, trouble } = await finishCreated(app, made);
    await openFiles(app, [file]);
    tellCreated(app, t('PDF créé à partir de {length} image(s) : pensez à l’enregistrer.', { length }), trouble);
  });
}

/** A page for each, after the selected ones. */
export async function insertImagePages(app: AppWindow) {
  const files = await imagesFromDisk(app, t('Images à insérer comme pages'));
  const { length } = files;
  if (length === 0) return;
  await app.run(t('insertion d’images'), async app => {
    app.track(() => t('Conversion de {length} image(s)…', { length }))(0, length);
    const bytes = await imageFilesToPdf(files, 'a4', app.signal);
    const { pages } = await app.doc.load([{ name: t('Images'), bytes }]);
    // The place is worked out in a callback, so the selection is read when that is called and not
    // when the images were picked.
    await insertAdded(app, pages, before => insertionIndexAfterSelection(before, app.get(selection).pages));
    setStatus(app, t('{length} page(s) d’images insérée(s).', { length: pages.length }));
  });
}
