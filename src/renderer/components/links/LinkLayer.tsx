/*
 * Lays clickable buttons over the links of one page, both those read from the file and those held
 * in the page's own state. An effect reads the file's links, shows them at once, then adds what
 * they do after their first action when that is known. For a file link, meaningOf and aimOf give a
 * label and a way to follow it; drawnLinks does the same for the page's own links, so both kinds
 * become ShownLink and share one rendering. Nothing is shown unless the select tool is active, the
 * page size is known and the stored links belong to the current reading.
 */
import '../kit/pageLayers/pageTarget.css';
import './LinkLayer.css';
import { type MouseEvent, useEffect, useState } from 'react';
import { isCorrection } from '../../../core/document/bookmarks';
import { isLinkCommand, LINK_COMMANDS, type LinkTarget } from '../../../core/document/linkTarget';
import type { PageRef } from '../../../core/document/pageRef';
import { ACTION_LABELS } from '../../../core/forms/actions/formAction';
import { type Rect, transformRect } from '../../../core/geometry/geometry';
import { displayTransform } from '../../../core/geometry/pageSize';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { type DocumentSource, sizeIn } from '../../pdf/opening/source';
import { type LinkBorder, type PageLink, pageLinks } from '../../pdf/reading/pageLinks';
import { documentState } from '../../state/document/document';
import { pageNumbers } from '../../state/document/sourceLists';
import { toolSettings } from '../../state/tools';
import { viewer } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { followChain, followLinkTarget, linkCommand, openAttachment, openLinkedFile } from '../actions/followLinks';
import { pageNumberOf } from '../actions/followTarget';
import { openUrl } from '../actions/openUrl';
import { chainedTargets, chainsOf } from './chainedTargets';
import { describeChain, describeTarget } from './describeTarget';
import { linkedAttachment } from './linkedAttachment';
import { linkFrame } from './linkFrame';

interface ReadLinks {
  /**
   * The promise that the links came from. It is compared by identity, to tell the links of this
   * page from those of an earlier one.
   */
  of: Promise<unknown>;
  links: PageLink[];
  /** What some of them do after their first action, by their ids; it is known later. */
  chains?: ReadonlyMap<string, readonly LinkTarget[]>;
}

/** No element bears an address: this page can reach the core, and must never be led to another. */
export default function LinkLayer({ page, source, scale }: LayerProps) {
  const app = useAppWindow();
  const { pageIndex, takenLinks = [] } = page;
  const [read, setRead] = useState<ReadLinks>();
  // Both the effect and the check before rendering compare this promise by identity, so pageLinks
  // has to give the same one for the same page. A new promise at each render would start the
  // effect again and keep the links hidden.
  const reading = pageLinks(source, pageIndex);
  useEffect(() => {
    void reading.then(async links => {
      setRead({ of: reading, links });
      // Links with actions are left out: their label already names all their steps, and the button
      // runner follows them.
      const plain = links.flatMap(link => ('actions' in link ? [] : link.id));
      const chains = await chainsOf(app, source, plain);
      // The page may have changed while the chains were read, so they are added only to the links
      // of the same reading. An empty map is not stored, which saves a render.
      if (chains.size) setRead(latest => (latest?.of === reading ? { ...latest, chains } : latest));
    });
  }, [app, source, reading]);
  const isActive = useSlice(toolSettings, ({ tool }) => tool === 'select');
  const size = sizeIn(source, page);
  if (!isActive || !size || read?.of !== reading) return null;

  const transform = displayTransform(size, page.rotation, scale);
  // A file link whose id is here is skipped below, or it would get a second button beside the one
  // from drawnLinks.
  const taken = new Set(takenLinks.map(({ annotationId }) => annotationId));
  const ofFile = read.links.flatMap((link): ShownLink[] => {
    // A link without a meaning gets no button at all.
    const meaning = taken.has(link.id) ? undefined : meaningOf(app, source, link);
    if (!meaning) return [];
    const label = meaning.label + describeChain(read.chains?.get(link.id), id => app.get(pageNumbers).get(id));
    return [{ id: link.id, rect: link.rect, style: link.border, follow: meaning.follow, label }];
  });
  return [...ofFile, ...drawnLinks(app, page)].map(({ id, rect, style, label, follow }) => {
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
        style={{ ...boxOfRect(transformRect(transform, rect)), ...linkFrame(style) }}
        onClick={click}
      />
    );
  });
}

const goToPage = (number: number | undefined) =>
  number ? t('Aller à la page {number}', { number }) : t('Page retirée du document');

interface ShownLink {
  id: string;
  rect: Rect;
  style?: LinkBorder | undefined;
  label: string;
  /**
   * The result is ignored, so a promise returned here is not awaited by the click.
   */
  follow(): unknown;
}

/** The links that are in no file yet, or not as they are now. */
const drawnLinks = (app: AppWindow, { newLinks }: PageRef) =>
  newLinks.map((link): ShownLink => {
    const { id, rect, style, target, then } = link;
    // Hides the imported function of the same name, which takes a source and a page index; this
    // one takes a page id.
    const pageNumberOf = (pageId: string) => app.get(pageNumbers).get(pageId);
    // The tooltip says the same once the link is saved.
    const aim = target.kind === 'page' ? goToPage(pageNumberOf(target.pageId)) : describeTarget(target, pageNumberOf);
    const label = aim + describeChain(then, pageNumberOf);
    function follow() {
      followChain(app, then, link);
      followLinkTarget(app, target, link);
    }
    return { id, rect, style, label, follow };
  });

function meaningOf(
  app: AppWindow,
  source: DocumentSource,
  link: PageLink,
): { label: string; follow(): unknown } | undefined {
  if ('actions' in link) {
    // The runner is loaded at the first click, not with the page.
    const follow = async () => (await import('../actions/runButton')).runWidgetButton(app, source, link.id);
    return { label: link.actions.map(kind => t(ACTION_LABELS[kind])).join(t(', puis ')), follow };
  }
  const meaning = aimOf(app, source, link);
  async function follow() {
    // A file that our own reader can't open has been shown all the same.
    const chained = chainedTargets(app, source, link.id).catch(() => []);
    void meaning?.follow();
    followChain(app, await chained);
  }
  return meaning && { label: meaning.label, follow };
}

/**
 * Tells the first action of a link by the property it has. Undefined means that there is nothing
 * to follow.
 */
function aimOf(
  app: AppWindow,
  source: DocumentSource,
  link: Exclude<PageLink, { actions: unknown }>,
): { label: string; follow(): unknown } | undefined {
  if ('command' in link) {
    const { command } = link;
    // A command without a known label is shown under its raw name, and is still handed to
    // linkCommand.
    const label = isLinkCommand(command) ? t(LINK_COMMANDS[command]) : t('Commande « {command} »', { command });
    return { label, follow: () => linkCommand(app, command) };
  }
  if ('attachment' in link) {
    const { attachment } = link;
    const label = t('Ouvrir la pièce jointe « {attachment} »', { attachment });
    // An attachment that our own reader can't find goes by its name.
    const id = () => linkedAttachment(source, link.id).catch(() => undefined);
    return { label, follow: async () => openAttachment(app, attachment, await id()) };
  }
  if ('url' in link) return { label: t('Ouvrir {name}', { name: link.url }), follow: () => openUrl(app, link.url) };
  if ('file' in link) {
    const { file: name, page, dest } = link;
    // A page wins over a named destination: with page 3 and a dest, the label ends in ", page 3"
    // and the dest is left unsaid, though both are passed on.
    const place = page ? t(', page {page}', { page }) : dest ? t(' à « {dest} »', { dest }) : '';
    return { label: t('Ouvrir {name}', { name }) + place, follow: () => openLinkedFile(app, name, page, dest) };
  }
  const number = 'target' in link ? pageNumberOf(app, source.id, link.target.pageIndex) : undefined;
  const { place } = link;
  // With no number for the target page, a link that also has a place name is followed by that
  // name, provided isCorrection holds for this source and the current pages. Otherwise the label
  // says that the page was removed.
  if (!number && place !== undefined && isCorrection(source.id, app.get(documentState).pages))
    return {
      label: t('Aller à « {place} »', { place }),
      follow: () => followLinkTarget(app, { kind: 'dest', name: place }),
    };
  return 'target' in link
    ? { label: goToPage(number), follow: () => viewer(app)?.showTarget(source.id, link.target) }
    : undefined;
}
