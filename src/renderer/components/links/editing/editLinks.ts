// What can be done to the links of a page. Each function is one step of undo. Protected links stay where they are.

import { moveRect, type Point, type Rect } from '../../../../core/geometry/geometry';
import type { ReadLink } from '../../../../core/links/linkAnnotations';
import { clampRect, pastedRects } from '../../../../core/links/linkLayout';
import { type NewLink, newLinkId } from '../../../../core/links/newLink';
import { setNewLinks, takeLink } from '../../../../core/opening/pageEdits';
import type { ArrangeOperation } from '../../../../core/placed/arrangeLabels';
import { arrangeRects, centerOnPage } from '../../../../core/placed/arrangeRects';
import { compact, unlessEmpty } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { viewOfPage } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { mayModify } from '../../../state/document/protection';
import { setStatus } from '../../../state/frame/status';
import { linksUi } from '../../../state/links';
import { selection, selectPlaced } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';
import { linksOn } from './linksOn';

/** Says why, when that is refused. */
export const mayLink = (app: AppWindow) => mayModify(app, t('Lien'));

const pageOf = (app: AppWindow, pageId: string) => app.get(documentState).pages.find(({ id }) => id === pageId);

export function linksOnPage(app: AppWindow, pageId: string): readonly NewLink[] {
  const page = pageOf(app, pageId);
  return page ? linksOn(app, page).links : [];
}

export const selectLinks = (app: AppWindow, pageId: string, ids: readonly string[]) =>
  selectPlaced(app, 'links', pageId, ids);

/** In the order in which they were chosen. */
export function selectedLinks(app: AppWindow): NewLink[] {
  const { links: selected } = app.get(selection);
  if (!selected) return [];
  const present = new Map(linksOnPage(app, selected.pageId).map(link => [link.id, link]));
  return selected.ids.flatMap(id => present.get(id) ?? []);
}

export const movableLinks = (app: AppWindow) => selectedLinks(app).filter(({ locked }) => !locked);

/** A change that gives the same list, or one that is refused, makes no step. */
export function changeLinks(
  app: AppWindow,
  pageId: string,
  change: (links: readonly NewLink[]) => readonly NewLink[],
): boolean {
  const page = pageOf(app, pageId);
  if (!page) return false;
  const { links, read } = linksOn(app, page);
  const changed = change(links);
  if (changed === links || !mayLink(app)) return false;
  app.doc.update(pages => setNewLinks(pages, pageId, changed, read));
  return true;
}

/** Gives links their new places, by their ids. */
export function placeLinks(app: AppWindow, pageId: string, rects: ReadonlyMap<string, Rect>) {
  const isMoved = ({ id, rect, locked }: NewLink) => {
    const to = locked ? undefined : rects.get(id);
    return to?.some((value, at) => value !== rect[at]) ? to : undefined;
  };
  return changeLinks(app, pageId, links =>
    links.some(isMoved)
      ? links.map(link => {
          const rect = isMoved(link);
          return rect ? { ...link, rect } : link;
        })
      : links,
  );
}

/** `place` gets the rectangles in the order in which the links were chosen, and what is seen of the page. */
function placeSelected(app: AppWindow, place: (rects: readonly Rect[], view: Rect) => Rect[]) {
  const { links: selected } = app.get(selection);
  const links = movableLinks(app);
  const view = selected && viewOfPage(app, selected.pageId);
  if (!view) return;
  const rects = place(
    links.map(({ rect }) => rect),
    view,
  );
  placeLinks(app, selected.pageId, new Map(links.map(({ id }, index) => [id, rects[index] as Rect])));
}

export const nudgeSelected = (app: AppWindow, move: Point) =>
  placeSelected(app, (rects, view) => rects.map(rect => clampRect(moveRect(rect, move), view)));
/** After the first one. */
export const arrangeSelected = (app: AppWindow, operation: ArrangeOperation) =>
  placeSelected(app, rects => arrangeRects(rects, operation));
export const centerSelected = (app: AppWindow, axis: 'horizontal' | 'vertical') =>
  placeSelected(app, (rects, view) => centerOnPage(rects, view, axis));

/** The protected ones stay, and stay selected. */
export function removeSelected(app: AppWindow) {
  const { links: selected } = app.get(selection);
  const goes = new Set(movableLinks(app));
  if (!selected) return;
  if (!goes.size)
    return setStatus(app, t('Lien protégé : décochez « Protégé » dans ses propriétés pour le supprimer.'));
  if (!changeLinks(app, selected.pageId, links => links.filter(link => !goes.has(link)))) return;
  const staying = selectedLinks(app).map(({ id }) => id);
  selectLinks(app, selected.pageId, staying);
}

export function copySelected(app: AppWindow) {
  // What only the file can do stays there.
  const clipboard = selectedLinks(app).map(({ origin, then, ...link }) =>
    compact({ ...link, then: unlessEmpty(then?.filter(({ kind }) => kind !== 'other') ?? []) }),
  );
  if (clipboard.length) app.set(linksUi, { clipboard });
}

export function cutSelected(app: AppWindow) {
  copySelected(app);
  removeSelected(app);
}

/** Pastes links. Those whose page has left the document are left out. */
export function pasteLinks(app: AppWindow, pageId: string) {
  const view = viewOfPage(app, pageId);
  const usable = app
    .get(linksUi)
    .clipboard.filter(({ target }) => target.kind !== 'page' || pageOf(app, target.pageId));
  if (!view || !usable.length) return;
  const rects = pastedRects(
    usable.map(({ rect }) => rect),
    linksOnPage(app, pageId).map(({ rect }) => rect),
    view,
  );
  const pasted = usable.map(({ locked, ...link }, index) => ({ ...link, id: newLinkId(), rect: rects[index] as Rect }));
  if (!changeLinks(app, pageId, links => [...links, ...pasted])) return;
  selectLinks(
    app,
    pageId,
    pasted.map(({ id }) => id),
  );
}

/** From then on it can be edited like one that was drawn here. */
export function takeForeignLink(app: AppWindow, pageId: string, read: ReadLink) {
  if (!mayLink(app)) return;
  app.doc.update(pages => takeLink(pages, pageId, read, read.link));
  selectLinks(app, pageId, [read.link.id]);
  setStatus(
    app,
    t(
      'Lien du fichier repris : déplacez-le, double-cliquez pour changer sa cible (l’original est remplacé à l’enregistrement).',
    ),
  );
}
