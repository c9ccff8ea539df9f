/*
 * Lets the user pick picture files and yields their pictures one at a time, as the caller asks for
 * the next. A TIFF file is turned into PNG pictures, the others go out with their bytes unchanged.
 * A file that fails is noted by name and the loop goes on; one error after the last file names
 * them all.
 */
import { CLIP_ART_EXTENSIONS } from '../../../bridge/clipArt';
import type { NewFile } from '../../../bridge/files';
import { t } from '../../i18n';
import { imageToPng } from '../../pdf/creation/images';
import type { FileReference } from '../../platform/batch';
import type { ActionWindow } from '../../window/appWindow';
import { askText } from '../kit/dialogs/prompts';

const title = t('Images à ajouter à la bibliothèque');

/** Picture files for the library, each read when its turn comes. Those that can't be read are told at the end. */
export async function* pickClipArtImages(app: ActionWindow): AsyncGenerator<NewFile, void> {
  const { platform, track, signal } = app;
  const files = await platform.batch.pickFiles(title, [{ name: t('Images'), extensions: [...CLIP_ART_EXTENSIONS] }]);
  const step = track((done, length) => t('Ajout des images : {x} / {length}…', { x: done + 1, length }));
  const failed: string[] = [];
  for (const [index, file] of files.entries()) {
    step(index, files.length);
    try {
      yield* picturesOf(app, file);
    } catch (error) {
      // An abort ends the whole loop, where a broken file costs only itself. An error in the
      // caller's own `for await` doesn't land here: it closes the generator at its `yield`.
      if (signal.aborted) throw error;
      failed.push(file.name);
    }
  }
  const { length } = failed;
  if (length) throw new Error(t('{length} illisible(s) : {join}{x}', { length, join: failed.join(', '), x: '' }));
}

/** A TIFF file becomes a picture for each of its pages. */
async function* picturesOf(
  { platform, signal }: ActionWindow,
  { name, location }: FileReference,
): AsyncGenerator<NewFile, void> {
  const { bytes } = await platform.readFile(location);
  if (!bytes.length) throw new Error(`${name} is empty`);
  const stem = name.replace(/\.tiff?$/i, '');
  // The stem tells a TIFF file: `plan.tiff` becomes `plan`, while `plan.png` stays the same and
  // goes out as it is.
  if (stem === name) return yield { name, bytes };
  const { tiffImages } = await import('../../../core/images/tiff/tiff');
  const count = tiffImages(bytes).length;
  // Pages count from 1 in the question and in the file names, but `imageToPng` takes them from 0.
  for (const page of count > 1 ? await askPages(name, count) : [1]) {
    const png = await imageToPng({ name, bytes }, signal, page - 1);
    yield { name: count > 1 ? `${stem} - page ${page}.png` : `${stem}.png`, bytes: png };
  }
}

async function askPages(name: string, count: number) {
  const label = t('« {name} » a {count} pages : numéro de la page à ajouter (vide : toutes)', { name, count });
  const all = Array.from({ length: count }, (_, index) => index + 1);
  // An empty answer gives 0, a word gives NaN, and 9 is too many for 4 pages: none of them is in
  // the list, so all pages are taken.
  const wanted = Number(await askText({ title, label }));
  return all.includes(wanted) ? [wanted] : all;
}
