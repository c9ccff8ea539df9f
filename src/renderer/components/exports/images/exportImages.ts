import { keptView } from '../../../../core/geometry/crop';
import { displaySize } from '../../../../core/geometry/pageSize';
import { t } from '../../../i18n';
import { reasonTooLarge } from '../../../pdf/exporting/images/bands';
import { renderPageImages } from '../../../pdf/exporting/renderPageImages';
import { sizeIn, unitIn } from '../../../pdf/opening/source';
import { baseName, documentState } from '../../../state/document/document';
import type { ImageExportSettings } from '../../../state/exports/imageExport';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { fillFolder } from '../../files/saving/fillFolder';
import { savedApart } from '../../files/saving/leftOut';
import { saveCopy } from '../../files/saving/saveCopy';
import { buildExported, type Exported } from '../buildExported';
import { saveOutput } from '../saveOutput';

const EXTENSION = { png: 'png', tiff: 'tif', jp2: 'jp2', jpg: 'jpg' };

/** Saves pages, which count from 1, as pictures: one TIFF file, or many files in a folder. */
export const exportImages = (app: AppWindow, settings: ImageExportSettings, pages: readonly number[]) =>
  app.run(t('export en images'), app =>
    settings.format === 'tiff' && settings.multipage
      ? saveTiff(app, settings, pages)
      : savePictures(app, settings, pages),
  );

const saveTiff = (app: ActionWindow, settings: ImageExportSettings, pages: readonly number[]) =>
  saveOutput(app, {
    types: [{ name: t('Image TIFF'), extensions: ['tif', 'tiff'] }],
    choice: { pages, isPicture: true },
    async write(app, pdf) {
      const { value: bytes = new Uint8Array() } = await render(app, pdf, settings).next();
      return { bytes };
    },
    says: (_made, where) => t('TIFF de {length} page(s) enregistré : {where}', { length: pages.length, where }),
  });

const savePictures = (app: ActionWindow, settings: ImageExportSettings, pages: readonly number[]) =>
  saveCopy(app, {
    of: 'exported',
    async make(app) {
      let losses: Omit<Exported, 'bytes'> | undefined;
      const folder = await fillFolder(app, {
        title: t('Dossier où enregistrer les images'),
        names: pages.map((_, index) =>
          t('{baseName} - page {padStart}.{ext}', {
            baseName: app.get(baseName),
            padStart: String(index + 1).padStart(3, '0'),
            ext: EXTENSION[settings.format],
          }),
        ),
        async make(add) {
          const pdf = await buildExported(app, { pages, isPicture: true });
          if (!pdf) return;
          losses = pdf;
          let index = 0;
          for await (const bytes of render(app, pdf, settings)) await add(index++, bytes);
        },
      });
      return folder === null || !losses ? null : { folder, losses, removedTexts: [], traces: losses.traces };
    },
    says: ({ folder, losses }) =>
      savedApart(
        losses,
        t('Exporté'),
        t('{length} image(s) enregistrée(s) dans {folder}', { length: pages.length, folder }),
      ),
  });

function render(app: ActionWindow, { bytes }: Exported, settings: ImageExportSettings) {
  const onProgress = app.track((done, total) =>
    t('Préparation des pages : {n}/{total}…', { n: Math.min(Math.floor(done) + 1, total), total }),
  );
  return renderPageImages(bytes, settings, { signal: app.signal, onProgress });
}

/** Why these pages can't become such pictures. */
export function refusalFor(app: AppWindow, pages: readonly number[], settings: ImageExportSettings) {
  const { pages: all } = app.get(documentState);
  const scale = settings.dpi / 72;
  const sizes = pages.flatMap(number => {
    const page = all[number - 1];
    const source = page && app.doc.source(page.sourceId);
    const size = page && sizeIn(source, page);
    if (!size) return [];
    const { width, height } = displaySize({ ...size, view: keptView(size.view, page.crop) }, page.rotation);
    const perUnit = scale * unitIn(source, page);
    return { width: width * perUnit, height: height * perUnit };
  });
  return reasonTooLarge(sizes, settings);
}
