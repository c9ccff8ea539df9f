// What a hidden layer holds, such as the owners on a plan, leaves with the document: whoever gets it can show them.
import { isGone } from '../../../../core/document/layer';
import type { Pages } from '../../../../core/document/pageList';
import { t } from '../../../i18n';
import { changedLayers } from '../../../pdf/opening/shownLayers';
import type { DocumentSource } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';

const NAMED = 5;

/** Each name once: joined plans often have the same layers. */
export function listLayers(all: readonly string[]) {
  const names = [...new Set(all)];
  return [...names.slice(0, NAMED).map(name => `« ${name} »`), ...(names.length > NAMED ? ['…'] : [])].join(', ');
}

/** The names of those that the window hides in the files of these pages. */
export async function hiddenLayers(app: AppWindow, pages: Pages) {
  const { sources, extras } = app.get(documentState);
  const used = new Set(pages.map(({ sourceId }) => sourceId));
  const ofFiles = sources.map(async ({ id, contentConfig }) => {
    const config = used.has(id) && (await contentConfig.catch(() => undefined));
    const edits = extras.layerEdits?.[id] ?? {};
    return Array.from(config || [], ([layer, { name, visible }]) =>
      visible || isGone(edits[layer]) ? [] : (name ?? ''),
    );
  });
  return (await Promise.all(ofFiles)).flat(2);
}

/** Before the sentence for a saved file: a narrow window cuts the end off. */
export function withHiddenLayers(done: string, names: readonly string[] = []) {
  const list = listLayers(names);
  const sentence = t('Des calques masqués restent dans le fichier, et chacun peut les afficher : {list}.', { list });
  return [names.length && sentence, done].filter(Boolean).join(' ');
}

/** Of a file that leaves byte for byte, such as a signed one: what it shows although the window hides it; or empty. */
export async function aboutShownAgain(file: DocumentSource) {
  const names = (await changedLayers(file)).flatMap(({ name, visible }) => (visible ? [] : (name ?? '')));
  return names.length
    ? t('Le fichier reste tel quel, et ces calques masqués ici s’affichent à son ouverture : {list}.', {
        list: listLayers(names),
      })
    : '';
}
