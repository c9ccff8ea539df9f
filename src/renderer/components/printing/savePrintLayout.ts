import type { ImpositionOptions } from '../../../core/printing/printLayout';
import { samePath } from '../../../shared/recentFolders';
import { t } from '../../i18n';
import { baseName, documentState } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { unlockForSheets } from '../files/passwords/unlockAttachments';
import { printBytes } from './printBytes';
import type { PrintChoice, PrintedDocument } from './printChoice';

const NAMES: Readonly<Record<ImpositionOptions['kind'], string>> = {
  booklet: 'livret',
  repeat: t('répétition'),
  cutStack: t('piles coupées'),
  nup: 'planches',
};

/** Saves the sheets as they would be printed, protected as the document is. */
export const savePrintLayout = (app: AppWindow, choice: PrintChoice) =>
  app.run(t('enregistrement'), async app => {
    if (!(await unlockForSheets(app))) return;
    const kind = choice.imposition ? NAMES[choice.imposition.kind] : 'impression';
    const location = await app.platform.chooseSavePath(`${app.get(baseName)} (${kind}).pdf`);
    if (location === null) return;
    if (samePath(location, app.get(documentState).file?.location ?? ''))
      throw new Error(t('Ce fichier est celui du document ouvert : donnez un autre nom aux feuilles.'));
    // The user has just agreed to replace what is there now.
    const expected = await app.platform.fileVersion(location).catch(() => undefined);
    const { bytes } = await printBytes(app, choice, {
      isFile: true,
      onProgress: app.track(t('Préparation des feuilles')),
    });
    await app.platform.saveTo(location, bytes, expected);
    const count = picturedPages(choice.document ?? app.get(documentState), choice.pages);
    setStatus(
      app,
      count
        ? t(
            'Mise en page enregistrée, mais {count} page(s) d’un fichier endommagé sont des images, où rien ne se recherche.',
            { count },
          )
        : t('Mise en page enregistrée : {location}', { location }),
    );
  });

function picturedPages({ pages, sources }: PrintedDocument, numbers: readonly number[]) {
  const damaged = new Set(sources.flatMap(({ id, damaged }) => (damaged ? id : [])));
  return numbers.filter(number => damaged.has(pages[number - 1]?.sourceId ?? '')).length;
}
