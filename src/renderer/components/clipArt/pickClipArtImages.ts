import { CLIP_ART_EXTENSIONS } from '../../../bridge/clipArt';
import type { NewFile } from '../../../bridge/files';
import { t } from '../../i18n';
import { imageToPng } from '../../pdf/creation/images';
import type { ActionWindow } from '../../window/appWindow';
import { askText } from '../kit/prompts';

/** Picture files for the library, each read when its turn comes. A TIFF file becomes a picture for each page. */
export async function* pickClipArtImages({ platform, track, signal }: ActionWindow): AsyncGenerator<NewFile, void> {
  const title = t('Images à ajouter à la bibliothèque');
  const chosen = await platform.batch.pickFiles(title, [{ name: t('Images'), extensions: [...CLIP_ART_EXTENSIONS] }]);
  const step = track((done, length) => t('Ajout des images : {x} / {length}…', { x: done + 1, length }));
  for (const [index, { name, location }] of chosen.entries()) {
    step(index, chosen.length);
    const { bytes } = await platform.readFile(location);
    const stem = name.replace(/\.tiff?$/i, '');
    if (stem === name) {
      yield { name, bytes };
      continue;
    }
    const { tiffImages } = await import('../../../core/images/tiff');
    const count = tiffImages(bytes).length;
    const pages = count > 1 ? await askPages(title, name, count) : [1];
    for (const page of pages) {
      const png = await imageToPng({ name, bytes }, signal, page - 1);
      yield { name: count > 1 ? `${stem} - page ${page}.png` : `${stem}.png`, bytes: png };
    }
  }
}

async function askPages(title: string, name: string, count: number) {
  const label = t('« {name} » a {count} pages : numéro de la page à ajouter (vide : toutes)', { name, count });
  const all = Array.from({ length: count }, (_, index) => index + 1);
  const wanted = Number(await askText({ title, label }));
  return all.includes(wanted) ? [wanted] : all;
}
