import type { MrcOptions } from '../../../core/mrc/mrcPage';
import { samePath } from '../../../shared/recentFolders';
import { locale, t } from '../../i18n';
import { passwordsOf } from '../../pdf/building/buildDocument';
import { convertToMrc, type MrcResult } from '../../pdf/mrc/convertToMrc';
import { baseName, documentState } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import { prepareScanned } from '../../state/ocr/prepareScanned';
import type { AppWindow } from '../../window/appWindow';
import { unlockAttachments } from '../files/passwords/unlockAttachments';
import { savedApart } from '../files/saving/leftOut';
import { askConfirm } from '../kit/prompts';

/** Saves a compact copy of the document, protected as the document is. The document itself stays as it is. */
export const exportMrc = (app: AppWindow, options: MrcOptions) =>
  app.run(t('conversion MRC'), async app => {
    if (!(await unlockAttachments(app))) return;
    const { pages, sources, extras } = app.get(documentState);
    const { security, certificates } = extras;
    // Never in the clear instead.
    if (certificates) throw new Error(t('Chiffrement par certificat non disponible ici.'));
    const prepared = await prepareScanned(app, pages, options.ocr ? 'ocr' : 'image');
    if (typeof prepared === 'string') return setStatus(app, prepared);
    const built = await app.doc.build(prepared.pages, {
      isWhole: true,
      plain: true,
      keepLayerState: true,
      title: app.get(baseName),
      signal: app.signal,
    });
    const protection = { security, passwords: [...passwordsOf(sources).values()] };
    const copy = await convertToMrc(built.bytes, options, app.track('PDF MRC'), protection);
    if (copy.after >= copy.before && !(await isWanted(copy))) return setStatus(app, '');

    const location = await app.platform.chooseSavePath(t('{x} (MRC).pdf', { x: app.get(baseName) }));
    if (location === null) return setStatus(app, '');
    if (samePath(location, app.get(documentState).file?.location ?? ''))
      throw new Error(t('Ce fichier est celui du document ouvert : donnez un autre nom à la copie.'));
    // The user has just agreed to replace what is there now.
    const expected = await app.platform.fileVersion(location).catch(() => undefined);
    await app.platform.saveTo(location, copy.bytes, expected);
    const { unread: count } = prepared;
    const unread = count ? ` ${t('{count} page(s) n’ont pas pu être reconnues.', { count })}` : '';
    setStatus(app, savedApart(built, t('Copie enregistrée'), `${summary(copy)} — ${location}`) + unread);
  });

const sizeText = (bytes: number) => t('{n} Ko', { n: Math.round(bytes / 1024).toLocaleString(locale) });

const isWanted = ({ before, after }: MrcResult) =>
  askConfirm({
    title: t('PDF MRC'),
    message: t('La copie ne serait pas plus petite : {before} → {after}. L’enregistrer quand même ?', {
      before: sizeText(before),
      after: sizeText(after),
    }),
    confirm: t('Enregistrer'),
  });

function summary({ before, after, kept, compact, blackWhite, undrawn }: MrcResult) {
  const parts = [
    kept && t('{kept} page(s) numérique(s) gardée(s)', { kept }),
    compact && t('{compact} page(s) déjà compacte(s) gardée(s)', { compact }),
    blackWhite && t('{blackWhite} page(s) en noir et blanc sans fond', { blackWhite }),
    undrawn && t('{undrawn} page(s) endommagée(s) gardée(s)', { undrawn }),
  ].filter(Boolean);
  const sizes = `PDF MRC : ${sizeText(before)} → ${sizeText(after)}`;
  return parts.length ? `${sizes} (${parts.join(', ')})` : sizes;
}
