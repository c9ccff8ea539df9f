import { t } from '../../i18n';
import { layoutChoice } from '../../state/accessibility';
import { documentState, keepsFileTags } from '../../state/document/document';
import { mayModify } from '../../state/document/protection';
import { setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { until } from '../../window/slices';
import { askConfirm } from '../kit/dialogs/prompts';

/**
 * Has the document tagged at each save, with its tables and lists unless the user wants none found. Asks before tags of
 * another program are lost; false when they are to stay.
 */
export async function enableTagging(app: AppWindow): Promise<boolean> {
  const findsLayout = layoutChoice() !== false;
  // The tags of a document are known only once all of it is read.
  await until(app, documentState, ({ arriving }) => !arriving);
  const { tagging, tagLayout } = app.get(documentState).extras;
  if (tagging && (tagLayout || !findsLayout)) return true;
  if (!mayModify(app, t('Baliser'))) return false;
  const hasOthers = app.get(keepsFileTags);
  const isAccepted =
    !hasOthers ||
    (await askConfirm({
      title: t('Baliser le document'),
      message: t(
        'Ce document est déjà balisé par un autre logiciel ou à la main. Remplacer ses balises par celles d’Ostrel PDF (refaites d’après le contenu) ?',
      ),
      confirm: t('Remplacer'),
    }));
  if (!isAccepted) return false;
  const texts = hasOthers ? await (await import('./keptDescriptions')).keptDescriptions(app) : undefined;
  // In one step: the texts go by the numbers that pictures have in the new tags.
  app.doc.updateBoth(document => ({
    ...document,
    ...(texts && { pages: document.pages.map((page, index) => ({ ...page, altTexts: texts.get(index) })) }),
    extras: { ...document.extras, tagging: true, ...(findsLayout && { tagLayout: true }) },
  }));
  return true;
}

export async function toggleTagging(app: AppWindow) {
  const { extras, sources } = app.get(documentState);
  if (extras.tagging) {
    const hasOthers = sources.some(({ structure }) => structure === 'other');
    const said = hasOthers ? (await app.doc.listFigures()).figures : [];
    app.doc.updateBoth(document => ({
      ...document,
      // The former tags come back, in which pictures have other numbers.
      ...(hasOthers && { pages: document.pages.map(page => ({ ...page, altTexts: undefined })) }),
      extras: { ...document.extras, tagging: false, pdfua: false },
    }));
    if (hasOthers) await (await import('./keptDescriptions')).returnDescriptions(app, said);
    setStatus(app, t('Balisage par Ostrel PDF retiré : le document sera enregistré sans ces balises.'));
  } else if (await enableTagging(app))
    setStatus(
      app,
      t(
        'Document balisé à l’enregistrement : titres, paragraphes, tableaux, listes, figures, liens et champs (Traitement avancé › Vérifier l’accessibilité).',
      ),
    );
}
