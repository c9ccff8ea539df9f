// A comment or an added object on its way from a thumbnail to another page, or to another window.

import { checkedObject } from '../../../../core/addedObjects/checkObject';
import type { Annotation } from '../../../../core/comments/annotation';
import { checkedComment } from '../../../../core/comments/checkComment';
import { binaryOf } from '../../../../core/comments/file/binariesOf';
import type { BinaryId } from '../../../../core/document/binaries';
import { point, quarterTurn, text } from '../../../../core/document/soundValues';
import type { Point } from '../../../../core/geometry/geometry';
import type { PageElement } from '../../../../core/opening/pageElement';
import { isRecord, parseJson } from '../../../../shared/json';
import { commentRefusal } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { authorRights } from '../../../state/document/protection';
import { reviewState } from '../../../state/document/review';
import { blocked } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice, derive } from '../../../window/slices';
import { INSTANCE } from '../usePageDrag';

/** The type under which an element crosses from window to window. */
const ELEMENT_TYPE = 'application/x-quorvin-pdf-element';
/** Goes with a comment: a window reads nothing else of a drag before the drop, and may take no comments. */
const ANNOTATION_MARK = `${ELEMENT_TYPE}-annotation`;

export interface GrabbedElement {
  element: PageElement;
  /** In page space, from its middle to where it was grabbed. */
  grab: Point;
  /** Of its page as it is seen. */
  rotation: number;
  /** Names the drag in the core, by which pictures and files follow. */
  token: string;
}

export const elementDrag = defineSlice({
  /** The element comes from this window, and was not dropped here yet. */
  outgoing: null as (GrabbedElement & { pageId: string }) | null,
});

/** What may leave the pages, and come to them. */
export const movableKinds = derive(
  ({ get }) => [get(commentRefusal), get(documentState).following, get(authorRights).modificationDenied],
  (refusal, following, modificationDenied) => ({
    annotation: !refusal,
    object: !following && !modificationDenied,
  }),
);

export function startDrag(app: AppWindow, data: DataTransfer, pageId: string, grabbed: Omit<GrabbedElement, 'token'>) {
  const token = `${INSTANCE}:${Date.now().toString(36)}`;
  const outgoing = { ...grabbed, token };
  data.setData(ELEMENT_TYPE, JSON.stringify(outgoing));
  if (grabbed.element.kind === 'annotation') data.setData(ANNOTATION_MARK, '1');
  data.effectAllowed = 'copyMove';
  app.set(elementDrag, { outgoing: { ...outgoing, pageId } });
}

/** Whether what hovers over a thumbnail may be dropped there. */
export function takesDrag(app: AppWindow, { types }: DataTransfer) {
  if (!types.includes(ELEMENT_TYPE) || app.get(blocked)) return false;
  // What can't be saved here would be lost.
  if (!app.get(elementDrag).outgoing && app.get(reviewState).forbidsSaving) return false;
  return app.get(movableKinds)[types.includes(ANNOTATION_MARK) ? 'annotation' : 'object'];
}

/** What another window has sent, or any other program. */
export function readDrag(data: DataTransfer): GrabbedElement | undefined {
  const sent = parseJson(data.getData(ELEMENT_TYPE));
  const { element, grab, rotation, token } = isRecord(sent) ? sent : {};
  const checked = isRecord(element) && checkedElement(element);
  const from = point(grab);
  return checked && from
    ? { element: checked, grab: from, rotation: quarterTurn(rotation), token: text(token) }
    : undefined;
}

function checkedElement({ kind, value }: Readonly<Record<string, unknown>>): PageElement | undefined {
  if (kind === 'annotation') {
    const comment = checkedComment(value);
    return comment && { kind, value: comment };
  }
  const object = kind === 'object' ? checkedObject(value) : undefined;
  return object && { kind: 'object', value: object };
}

/** The picture or the file that goes with it. */
export function binaryIn({ kind, value }: PageElement): BinaryId | undefined {
  if (kind === 'annotation') return binaryOf(value as Annotation);
  return value.kind === 'image' ? value.binary : undefined;
}
