// A comment that is dropped, or comes back by undo, is drawn by another element: the picture is there already.

import type { PageView } from '../editing/pageView';
import type { EngineDocument } from '../opening/engine';
import type { AnnotationPicture } from './drawAnnotation';
import type { Look } from './look';

const BUDGET_BYTES = 32 * 1024 ** 2;

/** In the order in which they were last wanted. They go with their document. */
const kept = new WeakMap<EngineDocument, Map<string, AnnotationPicture>>();

const bytesOf = ({ canvas }: AnnotationPicture) => 4 * canvas.width * canvas.height;

type Wanted = readonly [view: PageView, annotationId: string, scale: number, rotation: number, look: Look];

const keyOf = ([{ pageIndex, box }, ...wanted]: Wanted) => JSON.stringify([pageIndex, box, ...wanted]);

export function keptAnnotation(...wanted: Wanted): AnnotationPicture | undefined {
  const pictures = kept.get(wanted[0].pdf);
  const picture = pictures?.get(keyOf(wanted));
  if (picture) keepAnnotation(picture, ...wanted);
  return picture;
}

export function keepAnnotation(picture: AnnotationPicture, ...wanted: Wanted) {
  const pictures = kept.get(wanted[0].pdf) ?? new Map<string, AnnotationPicture>();
  kept.set(wanted[0].pdf, pictures);
  pictures.delete(keyOf(wanted));
  pictures.set(keyOf(wanted), picture);
  let bytes = [...pictures.values()].reduce((sum, picture) => sum + bytesOf(picture), 0);
  for (const [key, old] of pictures) {
    if (bytes <= BUDGET_BYTES || old === picture) return;
    bytes -= bytesOf(old);
    pictures.delete(key);
  }
}
