import { heldBinaries } from '../../../../core/comments/file/heldBinaries';
import { commentsLeft } from '../../../../core/redaction/commentsLeft';
import { t } from '../../../i18n';
import { allCommentsRead } from '../../../state/comments/allCommentsRead';
import { binaries } from '../../../state/comments/comments';
import { baseName, documentState, documentTitle } from '../../../state/document/document';
import { setNotice, setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { withoutBinaries } from '../../files/saving/leftOut';
import { agreesToUnlock } from '../../files/saving/saveCopy';
import { saveMade } from '../../files/saving/writeMade';
import { drawStamps } from './drawStamps';
import { COMMENT_FORMATS, type CommentFormat } from './formats';
import { withCommentFiles } from './inWorker';
import { stampsBeside } from './stampsBeside';

/** All that are on the pages now, in a file of their own. What is marked for redaction never leaves. */
export const exportCommentsAs = (app: AppWindow, format: CommentFormat) =>
  app.run(t('export des commentaires'), async app => {
    if (!(await agreesToUnlock(app))) return;
    await allCommentsRead(app);
    const isText = format === 'txt';
    const beside = await stampsBeside(app);
    const { byPage, ignored } = isText ? beside : await drawStamps(beside);
    const pages = app.get(documentState).pages.map((page, index) => ({
      annotations: commentsLeft({ ...page, annotations: [...(byPage.get(index) ?? []), ...page.annotations] }),
    }));
    const held = heldBinaries(isText ? [] : pages, binaries);
    const { bytes, lost } = await withCommentFiles(
      files => files.write(format, pages, app.get(documentTitle), held),
      app.signal,
    );
    const filter = COMMENT_FORMATS.find(({ id }) => id === format)?.filter ?? format;
    const saved = await saveMade(app, bytes, `${app.get(baseName)}.${format}`, {
      name: t(filter),
      extensions: [format],
    });
    if (saved === null) return setStatus(app, '');
    const done = t('Commentaires enregistrés : {saved}', { saved });
    const missing = ignored + lost;
    if (missing) setNotice(app, withoutBinaries(done, missing));
    else setStatus(app, done);
  });
