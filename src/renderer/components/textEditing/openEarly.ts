import { displayTransform } from '../../../core/geometry/pageSize';
import { t } from '../../i18n';
import { sizeIn } from '../../pdf/opening/source';
import { sourceLookup } from '../../state/document/document';
import { shownEditor } from '../../state/frame/frame';
import { setStatus } from '../../state/frame/status';
import { toolSettings } from '../../state/tools';
import { textEditing, textEditUi } from '../../state/typing/textEditing';
import { displayPages, viewScale } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';

/** What lies over the page and may be meant itself. */
const OTHERS = 'button, input, textarea, select, [role], [tabindex]';

/** The letters of a page come after its picture. Who double-clicks it before that opens the paragraph that he sees there. */
export function openEarlyPressed(app: AppWindow) {
  function press({ target, clientX, clientY }: MouseEvent) {
    const sheet = target instanceof Element && target.closest<HTMLElement>('.viewer-page');
    const { openAt } = app.get(textEditUi);
    const isFree = openAt && app.get(toolSettings).tool === 'select' && !app.get(shownEditor);
    if (!sheet || !isFree || sheet.querySelector('.textLayer') || (target as Element).closest(OTHERS) !== sheet) return;
    const page = app.get(displayPages).find(({ id }) => id === sheet.dataset.pageId);
    const source = page && app.get(sourceLookup)(page.sourceId);
    const size = sizeIn(source, page ?? { pageIndex: 0 });
    if (!page || !source || !size) return;

    const { left, top, width } = sheet.getBoundingClientRect();
    const asked = { pageId: page.id, x: clientX - left, y: clientY - top, width };
    // From now on, what is typed is kept for it.
    app.set(textEditing, { pendingOpen: asked });
    setStatus(app, t('Lecture du texte de la page…'));
    const toLayer = displayTransform(size, page.rotation, app.get(viewScale));
    void import('./openAsked').then(({ openAsked }) => openAsked(app, asked, { source, page, toLayer }));
  }
  addEventListener('dblclick', press, true);
  return () => removeEventListener('dblclick', press, true);
}
