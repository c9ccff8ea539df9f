import { DEFAULT_LINK_STYLE, isPlainStyle, type NewLink, newLinkId } from '../../../../core/links/newLink';
import { compact, unlessEmpty } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { type LinkDialog, linksUi, loadLinkStyle, saveLinkStyle } from '../../../state/links';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { changeLinks, linksOnPage, selectLinks } from '../editing/editLinks';
import { useLinkFiles } from '../linkFiles';
import LinkTargetDialog, { type LinkAnswer } from './LinkTargetDialog';

export default function LinkTargetHost() {
  const dialog = useSlice(linksUi, ui => ui.dialog);
  return dialog && <OpenDialog dialog={dialog} />;
}

function OpenDialog({ dialog }: { dialog: LinkDialog }) {
  const app = useAppWindow();
  const files = useLinkFiles();
  const pages = useSlice(documentState, state => state.pages);
  const { pageId } = dialog;
  const edited = 'linkId' in dialog ? linksOnPage(app, pageId).find(({ id }) => id === dialog.linkId) : undefined;
  const close = () => app.set(linksUi, { dialog: null });
  if ('linkId' in dialog && !edited) return null;
  return (
    <LinkTargetDialog
      pages={pages}
      currentPage={Math.max(1, pages.findIndex(({ id }) => id === pageId) + 1)}
      initial={edited}
      initialStyle={edited ? (edited.style ?? DEFAULT_LINK_STYLE) : loadLinkStyle()}
      files={files}
      onOk={answer => {
        close();
        takeAnswer(app, dialog, answer);
      }}
      onClose={close}
    />
  );
}

function takeAnswer(app: AppWindow, dialog: LinkDialog, answer: LinkAnswer) {
  const { style, asDefault, then, locked, ...aim } = answer;
  const { pageId } = dialog;
  if (asDefault) saveLinkStyle(style);
  const changes = {
    ...aim,
    then: unlessEmpty(then ?? []),
    style: isPlainStyle(style) ? undefined : style,
    locked: locked || undefined,
  };
  if ('linkId' in dialog) {
    const change = (link: NewLink) => (link.id === dialog.linkId ? compact({ ...link, ...changes }) : link);
    return changeLinks(app, pageId, links => {
      const changed = links.map(change);
      return JSON.stringify(changed) === JSON.stringify(links) ? links : changed;
    });
  }
  const link: NewLink = compact({ id: newLinkId(), rect: dialog.rect, ...changes });
  if (!changeLinks(app, pageId, links => [...links, link])) return;
  if (dialog.onText)
    setStatus(app, t('Lien posé sur le texte sélectionné (outil Lien pour le déplacer ou le modifier).'));
  else selectLinks(app, pageId, [link.id]);
}
