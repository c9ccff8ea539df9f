/*
 * Writes the document's comments to a file of their own and tells how it went. The pages pass
 * through a chain: what is marked for redaction is taken out, stamps are drawn, pictures and files
 * are gathered, and a worker makes the bytes, which are then saved. Two counts of losses are kept
 * along the way and added up for the final sentence. Text skips the picture steps.
 */
import type { Annotation } from '../../../../core/comments/annotation';
import { commentsLeft } from '../../../../core/comments/commentsLeft';
import { heldBinaries } from '../../../../core/comments/file/heldBinaries';
import { withProposals } from '../../../../core/comments/proposals';
import { isShownByFile } from '../../../../core/comments/takenComment';
import type { PageRef } from '../../../../core/document/pageRef';
import { adoptForeignRedactions } from '../../../../core/redaction/zones';
import { t } from '../../../i18n';
import { sheetIn } from '../../../pdf/opening/source';
import { allCommentsRead } from '../../../state/comments/allCommentsRead';
import { binaries } from '../../../state/comments/comments';
import { baseName, documentState, documentTitle } from '../../../state/document/document';
import { setNotice, setStatus } from '../../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { withoutBinaries } from '../../files/saving/leftOut';
import { agreesToUnlock } from '../../files/saving/saveCopy';
import { saveMade } from '../../files/saving/writeMade';
import { withOwnPicture } from '../stampPictures';
import { COMMENT_FORMATS, type CommentFileFormat } from './formats';
import { withCommentFiles } from './inWorker';

/** Writes the comments that are on the pages now into a file of their own. What is marked for redaction never leaves. */
export const exportCommentsAs = (app: AppWindow, format: CommentFileFormat) =>
  app.run(t('export des commentaires'), async app => {
    if (!(await agreesToUnlock(app))) return;
    // Comments that are not read yet would silently be missing from the file.
    await allCommentsRead(app);
    const isText = format === 'txt';
    // The zones have to be adopted before `commentsLeft` filters, since it knows only the page it
    // is given.
    const marked = adoptForeignRedactions(app.get(documentState).pages);
    const left = marked.map(page => ({ page, annotations: commentsLeft(page) }));
    const { pages, undrawn } = isText ? { pages: left, undrawn: 0 } : await withPictures(app, left);
    const held = heldBinaries(isText ? [] : pages, binaries);
    // `withProposals` gets the page with its filtered comments. The unfiltered page would hand it
    // again what lies under the zones.
    const laid = pages.map(({ page, annotations }) => ({
      annotations: withProposals({ ...page, annotations }),
      sheet: sheetIn(app.doc.source(page.sourceId), page),
    }));
    const { bytes, lost } = await withCommentFiles(
      call => call('write', format, laid, app.get(documentTitle), held),
      app.signal,
    );
    const filter = COMMENT_FORMATS.find(({ id }) => id === format)?.filter ?? format;
    const saved = await saveMade(app, bytes, `${app.get(baseName)}.${format}`, {
      name: t(filter),
      extensions: [format],
    });
    // Null means that no place was chosen, so the status is cleared and no success is told.
    if (saved === null) return setStatus(app, '');
    const done = t('Commentaires enregistrés : {saved}', { saved });
    // `undrawn` are stamps left out before the writing, `lost` the pictures and files missed
    // during it. One unreadable attachment gives 0 + 1.
    const missing = undrawn + lost;
    if (missing) setNotice(app, withoutBinaries(done, missing));
    else setStatus(app, done);
  });

interface LeavingPage {
  page: PageRef;
  annotations: readonly Annotation[];
}

/** Without the stamps that can't be drawn. */
async function withPictures(app: ActionWindow, left: readonly LeavingPage[]) {
  const pages: LeavingPage[] = [];
  let undrawn = 0;
  for (const { page, annotations } of left) {
    const leaving: Annotation[] = [];
    for (const comment of annotations) {
      // A failed drawing costs this one stamp, not the whole export.
      const drawn = isShownByFile(comment, page) ? await withOwnPicture(app, page, comment).catch(() => null) : comment;
      if (drawn) leaving.push(drawn);
      else undrawn++;
      // The `catch` above swallows an abort as well, so it has to be checked for here, or the loop
      // would go on.
      app.signal.throwIfAborted();
    }
    pages.push({ page, annotations: leaving });
  }
  return { pages, undrawn };
}
