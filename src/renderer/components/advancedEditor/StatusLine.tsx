import { useEffect } from 'react';
import { t } from '../../i18n';
import { anchorPage, editorUi } from '../../state/advancedEditor/editorUi';
import { isFollowing } from '../../state/advancedEditor/following';
import { leavingCount } from '../../state/advancedEditor/textFlow';
import { documentState } from '../../state/document/document';
import { useAppWindow, useSlice } from '../../window/hooks';

const MESSAGE_MS = 8000;

export function StatusLine() {
  const app = useAppWindow();
  const message = useSlice(editorUi, ui => ui.message);
  const pages = useSlice(documentState, state => state.pages);
  const page = useSlice(anchorPage);
  const leaving = useSlice(leavingCount);
  const isTracked = useSlice(isFollowing);
  useEffect(() => {
    if (!message) return;
    const timer = setTimeout(() => app.set(editorUi, { message: '' }), MESSAGE_MS);
    return () => clearTimeout(timer);
  }, [app, message]);

  const said =
    message ||
    (leaving > 0 &&
      t(
        '{n} paragraphe(s) repoussé(s) sous le bas de la page : ils passeront sur une page de suite à la fermeture de l’éditeur.',
        { n: leaving },
      )) ||
    [
      t('Édition avancée : cliquez dans le texte pour le modifier.'),
      t('« Fermer l’éditeur avancé » écrit les modifications dans le document.'),
    ].join(' ');
  return (
    <p className="advanced-status" role="status">
      {said}
      {isTracked && ` ${t('Suivi des modifications actif.')}`}
      {pages.length > 1 &&
        page &&
        ` ${t('Page courante : {n} / {total}.', { n: pages.indexOf(page) + 1, total: pages.length })}`}
    </p>
  );
}
