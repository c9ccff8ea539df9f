import '../kit/pageTarget.css';
import './LinkLayer.css';
import { type MouseEvent, useEffect, useState } from 'react';
import { transformRect } from '../../../core/document/geometry';
import type { PageRef } from '../../../core/document/pageRef';
import { displayTransform } from '../../../core/document/pageSize';
import { ACTION_LABELS } from '../../../core/forms/actions/formAction';
import { isCorrection } from '../../../core/links/bookmarks';
import { isLinkCommand, LINK_COMMANDS } from '../../../core/links/linkTarget';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { type PageLink, pageLinks } from '../../pdf/pageLinks';
import { type DocumentSource, sizeIn } from '../../pdf/source';
import { documentState } from '../../state/document';
import { toolSettings } from '../../state/tools';
import { viewer } from '../../state/viewer';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { pageNumberOf } from '../viewer/followTarget';
import { followLinkTarget, linkCommand, openAttachment, openLinkedFile } from './followLinks';
import { openUrl } from './openUrl';

/** No element bears an address: this page can reach the core, and must never be led to another. */
export default function LinkLayer({ page, source, scale }: LayerProps) {
  const app = useAppWindow();
  const { pageIndex, takenLinks = [] } = page;
  const [read, setRead] = useState<{ of: Promise<unknown>; links: PageLink[] }>();
  const reading = pageLinks(source, pageIndex);
  useEffect(() => void reading.then(links => setRead({ of: reading, links })), [reading]);
  const isActive = useSlice(toolSettings, ({ tool }) => tool === 'select');
  const size = sizeIn(source, page);
  if (!isActive || !size || read?.of !== reading) return null;

  const transform = displayTransform(size, page.rotation, scale);
  const ofFile = read.links
    .filter(({ id }) => !takenLinks.some(taken => taken.annotationId === id))
    .flatMap(link => {
      const meaning = meaningOf(app, source, link);
      return meaning ? { ...link, ...meaning } : [];
    });
  return [...ofFile, ...linksToPages(app, page)].map(({ id, rect, label, follow }) => {
    function click(event: MouseEvent) {
      // The page below would be selected.
      event.stopPropagation();
      // A drag over its text ends with a click too; Enter gives one without a press.
      if (event.detail === 0 || getSelection()?.isCollapsed !== false) follow();
    }
    return (
      // biome-ignore lint/a11y/useSemanticElements: see above
      <button
        key={id}
        type="button"
        role="link"
        className="page-target page-link"
        title={label}
        aria-label={label}
        style={boxOfRect(transformRect(transform, rect))}
        onClick={click}
      />
    );
  });
}

const goToPage = (number: number | undefined) =>
  number ? t('Aller à la page {number}', { number }) : t('Page retirée du document');

/** Those of a new table of contents, which is in no file yet. */
const linksToPages = (app: AppWindow, { newLinks }: PageRef) =>
  newLinks.flatMap(({ id, rect, target }) => {
    if (target.kind !== 'page') return [];
    const index = app.get(documentState).pages.findIndex(page => page.id === target.pageId);
    return [{ id, rect, label: goToPage(index + 1 || undefined), follow: () => followLinkTarget(app, target) }];
  });

function meaningOf(
  app: AppWindow,
  source: DocumentSource,
  link: PageLink,
): { label: string; follow(): unknown } | undefined {
  if ('action' in link) {
    const follow = async () => (await import('../forms/buttons/runButton')).runWidgetButton(app, source, link.id);
    return { label: t(ACTION_LABELS[link.action]), follow };
  }
  if ('command' in link) {
    const { command } = link;
    const label = isLinkCommand(command) ? t(LINK_COMMANDS[command]) : t('Commande « {command} »', { command });
    return { label, follow: () => linkCommand(app, command) };
  }
  if ('attachment' in link) {
    const { attachment } = link;
    const label = t('Ouvrir la pièce jointe « {attachment} »', { attachment });
    return { label, follow: () => openAttachment(app, attachment) };
  }
  if ('url' in link) return { label: t('Ouvrir {name}', { name: link.url }), follow: () => openUrl(app, link.url) };
  if ('file' in link) {
    const { file: name, page, dest } = link;
    const place = page ? t(', page {page}', { page }) : dest ? t(' à « {dest} »', { dest }) : '';
    return { label: t('Ouvrir {name}', { name }) + place, follow: () => openLinkedFile(app, name, page, dest) };
  }
  const number = 'target' in link ? pageNumberOf(app, source.id, link.target.pageIndex) : undefined;
  const { place } = link;
  if (!number && place !== undefined && isCorrection(source.id, app.get(documentState).pages))
    return {
      label: t('Aller à « {place} »', { place }),
      follow: () => followLinkTarget(app, { kind: 'dest', name: place }),
    };
  return 'target' in link
    ? { label: goToPage(number), follow: () => viewer(app)?.showTarget(source.id, link.target) }
    : undefined;
}
