import { t } from '../../i18n';
import { documentState, documentTitle, hasDoc } from '../../state/document';
import { docBars } from '../../state/frame';
import { setStatus } from '../../state/status';
import { tabsState } from '../../state/tabs';
import { hasUnsaved } from '../../state/typing';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { defineSlice } from '../../window/slices';
import { Button } from '../kit/Button';
import { Dialog } from '../kit/Dialog';
import { save } from '../saving/save';
import { clearWindow } from './openDocuments';

const closeQuestion = defineSlice({ open: false });

/** The tab goes along if it has neighbours. With `force`, unsaved changes are lost without a question. */
export function closeDocument(app: AppWindow, { force = false } = {}) {
  const { following } = app.get(documentState);
  const dirty = app.get(hasUnsaved);
  const { tabs } = app.get(tabsState);
  const own = tabs.find(({ active }) => active);
  if (following) return app.platform.follow.close();
  if (dirty && !force) return app.set(closeQuestion, { open: true });
  // At once: the start page would be seen in between.
  if (own && !dirty && (tabs.length > 1 || !app.get(hasDoc))) return app.platform.tabs.close(own.id);
  app.doc.close();
  clearWindow(app);
  app.set(docBars, { hidden: null });
  setStatus(app, '');
}

export function CloseQuestion() {
  const app = useAppWindow();
  const title = useSlice(documentTitle);
  if (!useSlice(closeQuestion).open) return null;

  const leave = () => app.set(closeQuestion, { open: false });
  function discard() {
    leave();
    closeDocument(app, { force: true });
  }
  async function saveFirst() {
    leave();
    await save(app, 'save');
    if (!app.get(hasUnsaved)) closeDocument(app);
  }
  const footer = (
    <>
      <Button onClick={leave}>{t('Annuler')}</Button>
      <Button onClick={discard}>{t('Ne pas enregistrer')}</Button>
      <Button kind="primary" autoFocus onClick={saveFirst}>
        {t('Enregistrer')}
      </Button>
    </>
  );
  return (
    <Dialog title={t('Fermer le document')} footer={footer} onClose={leave}>
      <p className="copyable">
        {t('Voulez-vous enregistrer les modifications de « {title} » avant de fermer ?', { title })}
      </p>
    </Dialog>
  );
}
