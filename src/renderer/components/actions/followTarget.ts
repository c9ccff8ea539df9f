import { flushSync } from 'react-dom';
import type { LinkCommand, LinkTarget } from '../../../core/document/linkTarget';
import { positionOfSourcePage } from '../../../core/document/pageList';
import type { FormAction } from '../../../core/forms/actions/formAction';
import type { NewLink } from '../../../core/links/newLink';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import { viewer, viewSettings } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';

/** Who opens what lies outside the pages. */
export interface LinkOpeners {
  onOpenUrl(url: string): void;
  onOpenFile(path: string, page: number | undefined, destination: undefined, window: NewLink['window']): void;
  onOpenAttachment(name: string, id: string | undefined): void;
  onLinkCommand(command: LinkCommand): void;
  onGoToDestination(name: string): void;
  onFormAction(action: FormAction): void;
}

export const sayTargetIsGone = (app: AppWindow) =>
  setStatus(app, t('La page visée par ce lien ne fait plus partie du document.'));

/** The number in the document of a page of an opened file; nothing when it has left it. */
export const pageNumberOf = (app: AppWindow, sourceId: string, pageIndex: number) =>
  positionOfSourcePage(app.get(documentState).pages, sourceId, pageIndex) + 1 || undefined;

/** Goes where one of the editor's links leads. */
export function followTarget(app: AppWindow, target: LinkTarget, link: Pick<NewLink, 'window'>, open: LinkOpeners) {
  switch (target.kind) {
    case 'url':
      return open.onOpenUrl(target.url);
    case 'file':
      return open.onOpenFile(target.path, target.page, undefined, link.window);
    case 'attachment':
      return open.onOpenAttachment(target.name, target.id);
    case 'command':
      return open.onLinkCommand(target.command);
    case 'dest':
      return open.onGoToDestination(target.name);
    case 'form':
      return open.onFormAction(target.action);
    case 'other':
      return;
  }
  const { pageId, zoom, top } = target;
  const index = app.get(documentState).pages.findIndex(page => page.id === pageId);
  if (index < 0) return sayTargetIsGone(app);
  // The view arrives at the new scale, so that the target is at its top whatever the old one was.
  if (zoom === 'fit' || zoom === 'width')
    flushSync(() => app.set(viewSettings, { zoom: { mode: zoom === 'fit' ? 'page' : 'width' } }));
  viewer(app)?.showPage(index, top === undefined || zoom === 'fit' ? null : [0, top]);
}
