import { isGone } from '../../../../core/document/layer';
import type { Pages } from '../../../../core/document/pageList';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';

const NAMED = 5;

/** What a hidden layer holds leaves with the document, such as the owners on a plan: whoever gets it can show them. */
export async function agreesToHiddenLayers(app: AppWindow, pages: Pages) {
  const hidden = await hiddenLayers(app, pages);
  const names = hidden.slice(0, NAMED).map(name => `« ${name} »`);
  const list = [...names, ...(hidden.length > NAMED ? ['…'] : [])].join(', ');
  const message = t(
    'Des calques masqués partent avec le document, et le destinataire pourra les afficher : {list}. Pour les retirer, annulez, puis aplatissez-les dans le volet Calques. Continuer ?',
    { list },
  );
  return !hidden.length || askConfirm({ title: t('Calques masqués'), message, confirm: t('Continuer') });
}

async function hiddenLayers(app: AppWindow, pages: Pages) {
  const { sources, extras } = app.get(documentState);
  const sent = new Set(pages.map(({ sourceId }) => sourceId));
  const ofFiles = sources.map(async ({ id, contentConfig }) => {
    const config = sent.has(id) && (await contentConfig.catch(() => undefined));
    const edits = extras.layerEdits?.[id] ?? {};
    return Array.from(config || [], ([layer, { name, visible }]) =>
      visible || isGone(edits[layer]) ? [] : (name ?? ''),
    );
  });
  return (await Promise.all(ofFiles)).flat(2);
}
