import type { Annotation } from '../../../core/comments/annotation';
import { annotationAlone } from '../../../core/comments/exchange/makeReadable';
import { isShownByFile } from '../../../core/comments/takenComment';
import type { PageRef } from '../../../core/document/pageRef';
import { t } from '../../i18n';
import { pngOf } from '../../pdf/drawing/canvas';
import { paperlessCanvas } from '../../pdf/drawing/drawOnNothing';
import { startPdf } from '../../pdf/opening/engine';
import { editableDoc } from '../../pdf/opening/source';
import { binaries } from '../../state/comments/comments';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';

/** Pixels per point: enough to print them. */
const SCALE = 3;

/** What the one page of a PDF shows, on no paper. */
export async function pictureOf(page: Uint8Array) {
  const { pdf, destroy } = await startPdf(page, undefined, { shared: true });
  try {
    const { canvas } = await paperlessCanvas({ pdf, pageIndex: 0 }, 0, SCALE);
    return await pngOf(canvas);
  } finally {
    void destroy();
  }
}

/** A comment as it can leave its page: a stamp that only its file shows gets a picture of that. */
export async function withOwnPicture(app: AppWindow, page: PageRef, comment: Annotation): Promise<Annotation> {
  if (comment.kind !== 'stamp' || comment.origin === undefined || !isShownByFile(comment, page)) return comment;
  const source = app.doc.source(page.sourceId);
  const inFile = source && (await editableDoc(source)).getPages()[page.pageIndex];
  const alone = inFile && (await annotationAlone(inFile, comment.origin));
  const picture = alone && (await pictureOf(alone));
  if (!picture) throw new Error(t('Image illisible'));
  return { ...comment, image: { format: 'png', binary: binaries.keep(picture) } };
}

/** Goes on with the comments as they can leave their page: at once, unless pictures must be drawn first. */
export function withOwnPictures(
  app: AppWindow,
  comments: readonly Annotation[],
  goOn: (comments: readonly Annotation[]) => void,
) {
  const page = app.get(documentState).pages.find(({ annotations }) => comments.some(one => annotations.includes(one)));
  if (!page || !comments.some(comment => isShownByFile(comment, page))) return goOn(comments);
  return app.run(t('copie'), async app =>
    goOn(await Promise.all(comments.map(comment => withOwnPicture(app, page, comment)))),
  );
}
