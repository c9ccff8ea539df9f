import { t } from '../../i18n';
import type { DocumentSource } from '../../pdf/opening/source';
import { documentState } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { until } from '../../window/slices';
import { askConfirm } from '../kit/prompts';

/** Has the document tagged at each save. Asks before tags of another program are lost; false when they are to stay. */
export async function enableTagging(app: AppWindow): Promise<boolean> {
  // Only then its tags are known.
  await until(app, documentState, ({ arriving }) => !arriving);
  const { extras, sources } = app.get(documentState);
  if (extras.tagging) return true;
  const message = whatIsLost(sources);
  const isAccepted =
    !message || (await askConfirm({ title: t('Baliser le document'), message, confirm: t('Remplacer') }));
  if (isAccepted) app.doc.updateExtras(extras => ({ ...extras, tagging: true }));
  return isAccepted;
}

function whatIsLost(sources: readonly DocumentSource[]): string | undefined {
  const kinds = sources.map(({ structure }) => structure);
  if (kinds.includes('corrected'))
    return t(
      'Des balises de ce document ont été corrigées une à une. Les remplacer toutes par celles d’Ostrel PDF, refaites d’après le contenu ? Ces corrections seront perdues.',
    );
  if (kinds.includes('other'))
    return t(
      'Ce document est déjà balisé par un autre logiciel. Remplacer ses balises par celles d’Ostrel PDF (refaites d’après le contenu) ?',
    );
  return undefined;
}

export async function toggleTagging(app: AppWindow) {
  if (app.get(documentState).extras.tagging) {
    app.doc.updateExtras(extras => ({ ...extras, tagging: false, pdfua: false }));
    setStatus(app, t('Balisage par Ostrel PDF retiré : le document sera enregistré sans balises.'));
  } else if (await enableTagging(app))
    setStatus(
      app,
      t(
        'Document balisé à l’enregistrement : titres, paragraphes, figures, liens et champs (Traitement avancé › Vérifier l’accessibilité).',
      ),
    );
}
