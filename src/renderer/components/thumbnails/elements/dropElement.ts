// What the drags of comments and added objects do to the document.
import type { Point } from '../../../../core/geometry/geometry';
import { totalRotation } from '../../../../core/geometry/pageSize';
import { landedElement, type PageElement, placeElement } from '../../../../core/opening/pageElement';
import { t } from '../../../i18n';
import { sizeIn } from '../../../pdf/opening/source';
import { selectObjects } from '../../../state/addedObjects';
import { binaries, endHiding, findComment, removeAlone, selectComment } from '../../../state/comments/comments';
import { documentState, sourceLookup } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { displayPages } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { changeObjects } from '../../addedObjects/editObjects';
import { binaryIn, elementDrag, type GrabbedElement } from './elementDrag';

interface Drop {
  pageId: string;
  /** Under the pointer, in page space. */
  at: Point;
  copies: boolean;
}

/** From a page of this document. */
export function dropOwn(app: AppWindow, drop: Drop) {
  const { outgoing } = app.get(elementDrag);
  app.set(elementDrag, { outgoing: null });
  const from = app.get(documentState).pages.find(({ id }) => id === outgoing?.pageId);
  if (!outgoing || !from) return;
  const { kind, value } = outgoing.element;
  // The element may have gone meanwhile, with an undo.
  if (isAmong(kind === 'annotation' ? from.annotations : from.objects, value.id)) place(app, outgoing, drop, from.id);
}

/** From another window. That one lets go of it once this one says that it has it. */
export const dropForeign = (app: AppWindow, sent: GrabbedElement, drop: Drop) =>
  app.run(t('élément d’un autre document'), async app => {
    const { batch } = app.platform;
    const binary = binaryIn(sent.element);
    if (binary) {
      const bytes = await batch.pageClipGet(sent.token);
      if (!bytes) return setStatus(app, t('Élément glissé non reçu : réessayez.'));
      binaries.put(binary, bytes);
    }
    if (place(app, sent, drop)) await batch.pageClipDone(sent.token, !drop.copies);
  });

/** One step of undo. */
function place(app: AppWindow, grabbed: GrabbedElement, { pageId, at, copies }: Drop, fromPageId?: string): boolean {
  const pages = app.get(displayPages);
  const index = pages.findIndex(({ id }) => id === pageId);
  const page = pages[index];
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (!size) return false;
  const { element, grab, rotation } = grabbed;
  const turn = totalRotation(size, page.rotation) - rotation;
  const fresh = fromPageId === undefined ? 'foreign' : copies ? 'copy' : undefined;
  const landed = landedElement(element, { at, grab, turn, view: size.view }, fresh);
  hold(landed);
  app.doc.update(pages => placeElement(pages, landed, pageId, fresh ? undefined : fromPageId));

  const isComment = landed.kind === 'annotation';
  if (isComment) {
    endHiding(app);
    selectComment(app, { pageId, annotationId: landed.value.id });
  } else selectObjects(app, pageId, [landed.value.id]);
  setStatus(app, placedStatus(isComment, copies, fresh === 'foreign', index + 1));
  return true;
}

function placedStatus(isComment: boolean, isCopy: boolean, isForeign: boolean, page: number) {
  if (isCopy)
    return isComment
      ? t('Commentaire copié sur la page {page}.', { page })
      : t('Texte ou image copié sur la page {page}.', { page });
  // Undone in this document alone, it would be in neither.
  if (isForeign)
    return isComment
      ? t('Commentaire déplacé sur la page {page}. Pour annuler : Ctrl+Z ici et dans l’autre document.', { page })
      : t('Texte ou image déplacé sur la page {page}. Pour annuler : Ctrl+Z ici et dans l’autre document.', { page });
  return isComment
    ? t('Commentaire déplacé sur la page {page} (Ctrl+Z pour annuler).', { page })
    : t('Texte ou image déplacé sur la page {page} (Ctrl+Z pour annuler).', { page });
}

/** The file that it comes from may be closed before it is saved. */
function hold(element: PageElement) {
  const binary = binaryIn(element);
  if (binary) binaries.hold(binary);
}

/** What was not dropped in this window goes if another one says that it has it. */
export async function endDrag(app: AppWindow) {
  const { outgoing } = app.get(elementDrag);
  app.set(elementDrag, { outgoing: null });
  if (!outgoing) return;
  const { token, element, pageId } = outgoing;
  const { batch } = app.platform;
  const binary = binaryIn(element);
  const bytes = binary && binaries.get(binary);
  if (bytes) await batch.pageClipPut(token, bytes);
  if ((await batch.pageClipOutcome(token)) !== 'move') return;
  const { id } = element.value;
  if (element.kind === 'annotation') {
    const comment = findComment(app, { pageId, annotationId: id });
    if (comment && removeAlone(app, pageId, [comment]).length)
      setStatus(app, t('Commentaire déplacé vers l’autre document.'));
  } else if (
    changeObjects(app, pageId, objects => (isAmong(objects, id) ? objects.filter(object => object.id !== id) : objects))
  )
    setStatus(app, t('Texte ou image déplacé vers l’autre document.'));
}

type Items = readonly { id: string }[];
const isAmong = (items: Items, id: string) => items.some(item => item.id === id);
