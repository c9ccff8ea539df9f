import './FollowBar.css';
import { t } from '../../i18n';
import { baseName, documentState, hasDoc } from '../../state/document/document';
import { passwordForTabs } from '../../state/document/encryption';
import { windowNumber } from '../../state/frame/frame';
import { busy, setStatus } from '../../state/frame/status';
import { allRemoved } from '../../state/redaction/redactionTraces';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { openDocuments } from '../files/opening/openDocuments';
import { unlockAttachments } from '../files/passwords/unlockAttachments';
import { Button } from '../kit/controls/Button';
import { pressable } from '../kit/controls/buttonBar';

/** The copy is protected as the document is. */
const openFollowCopy = (app: AppWindow) =>
  app.run(t('ouverture'), async app => {
    if (!(await unlockAttachments(app))) return;
    const base = app.get(baseName);
    const { extras } = app.get(documentState);
    const { bytes, removedTexts } = await app.doc.build(undefined, { title: base, extras });
    const password = await passwordForTabs(app, extras);
    const name = t('{base} (copie).pdf', { base });
    await openDocuments(app, [[{ name, bytes, password, removedTexts: allRemoved(app, removedTexts) }]]);
    setStatus(
      app,
      t('Copie ouverte à part : elle se modifie sans toucher à l’original et s’enregistre sous un autre nom.'),
    );
  });

export function FollowBar() {
  const app = useAppWindow();
  const n = useSlice(windowNumber).number ?? 2;
  const [isShown, isBusy] = [useSlice(hasDoc), useSlice(busy)];
  if (!useSlice(documentState, state => state.following)) return null;
  return (
    <div className="follow-bar" role="status">
      <p>
        {t(
          'Fenêtre {n} de ce document, en lecture : elle suit en direct ses modifications. Modifier, enregistrer et imprimer se font dans la fenêtre d’origine.',
          { n },
        )}
      </p>
      <Button onClick={() => app.platform.follow.showOrigin()}>{t('Aller à la fenêtre d’origine')}</Button>
      <Button
        title={t(
          'Ouvre une copie de ce document dans un nouvel onglet : elle se modifie à part et s’enregistre sous un autre nom ; l’original ne change pas.',
        )}
        {...pressable(isShown && !isBusy, () => openFollowCopy(app))}
      >
        {t('Copie à modifier à part')}
      </Button>
    </div>
  );
}
