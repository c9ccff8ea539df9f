// What buttons do, and links and bookmarks that act on the form. No script of a file is ever run.
import type { ButtonAction } from '../../../core/forms/actions/formAction';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { DocumentSource } from '../../pdf/opening/source';
import { clickActions } from '../../pdf/reading/fileActions';
import { documentState } from '../../state/document/document';
import { resetForm, showFields } from '../../state/forms/formButtons';
import { setNotice, setStatus, untilFree } from '../../state/frame/status';
import { finishTyping } from '../../state/typing/typing';
import { goTo } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { dispatch } from '../../window/dispatch';
import { COMMANDS_OF_LINKS } from './commandsOfLinks';
import { pageNumberOf } from './followTarget';
import { openUrl } from './openUrl';
import { submitForm } from './submitForm';

/** Answers whether it came to its end: what is to follow it must not empty a form that was not sent. */
export async function runButtonAction(app: AppWindow, action?: ButtonAction): Promise<boolean> {
  finishTyping(app);
  switch (action?.kind) {
    case 'reset':
      resetForm(app, action);
      return true;
    case 'import':
      await dispatch(app, 'importFormData');
      return true;
    case 'showHide':
      showFields(app, action.fields, action.hide);
      return true;
    case 'goto':
      goToPage(app, action);
      return true;
    case 'url':
      return openUrl(app, action.url);
    case 'named':
      await dispatch(app, COMMANDS_OF_LINKS[action.name]);
      return true;
    case 'submit':
      return submitForm(app, action);
    default:
      setStatus(app, t('Ce bouton n’a pas d’action que l’éditeur sait exécuter (les scripts ne sont pas exécutés).'));
      return false;
  }
}

function goToPage(app: AppWindow, { pageId, pageNumber = 0 }: { pageId: string | null; pageNumber?: number }) {
  const { pages } = app.get(documentState);
  const index = pageId ? pages.findIndex(({ id }) => id === pageId) : pageNumber - 1;
  if (pages[index]) goTo(app, index);
  else setStatus(app, t('La page visée par ce bouton ne fait plus partie du document.'));
}

/** Actions that lead out of the document. A click does one of each: hundreds in a row would leave no way to go on. */
const ONCE: readonly ButtonAction['kind'][] = ['url', 'import', 'named'];

const withoutRepeats = (actions: readonly ButtonAction[]) =>
  actions.filter(({ kind }, at) => !ONCE.includes(kind) || actions.findIndex(other => other.kind === kind) === at);

/** The button that was added to the document since it was opened. */
export async function runNewButton(app: AppWindow, action?: ButtonAction) {
  if (await untilFree(app)) await runButtonAction(app, action);
}

/** The button of an opened file, or a link of it that acts on the form: its actions, one after the other. */
export async function runWidgetButton(app: AppWindow, source: DocumentSource, widgetId: string) {
  if (!(await untilFree(app))) return;
  try {
    const actions = await clickActions(source, widgetId, index => pageNumberOf(app, source.id, index));
    for (const action of actions.length ? withoutRepeats(actions) : [undefined])
      if (!(await runButtonAction(app, action))) return;
  } catch (error) {
    setNotice(app, t('Bouton : {message}', { message: describeLoadError(error) }));
  }
}
