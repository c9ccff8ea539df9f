import { idsOf } from '../../../../core/comments/commentList';
import { commentsLeft } from '../../../../core/comments/commentsLeft';
import { commentsToRead } from '../../../../core/comments/proposals';
import type { SummarySort } from '../../../../core/comments/summary/summaryItems';
import type { Pages } from '../../../../core/document/pageList';
import { DEFAULT_FLATTEN } from '../../../../core/flattening/flattenChoice';
import { adoptForeignRedactions } from '../../../../core/redaction/zones';
import { t } from '../../../i18n';
import { commentSummaryInWorker } from '../../../pdf/building/commentSummaryInWorker';
import { damagedNotice } from '../../../pdf/building/joinable';
import { sheetProtection } from '../../../pdf/printing/sheetProtection';
import { allCommentsRead } from '../../../state/comments/allCommentsRead';
import { commentsUi } from '../../../state/comments/comments';
import { baseName, documentState, documentTitle } from '../../../state/document/document';
import { passwordForTabs } from '../../../state/document/encryption';
import { authorRights, deniedNotice } from '../../../state/document/protection';
import { setStatus } from '../../../state/frame/status';
import { allRemoved } from '../../../state/redaction/redactionTraces';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { derive } from '../../../window/slices';
import { openFiles } from '../../files/opening/openDocuments';
import { unlockForSheets } from '../../files/passwords/unlockAttachments';
import { agreesToUnlock } from '../../files/saving/saveCopy';
import { saveMade } from '../../files/saving/writeMade';
import type { SummaryChoices, SummaryFormat } from './summaryChoices';

/** Why the pages themselves may not be shown. */
export const pagesRefusal = derive(
  ({ get }) => [get(authorRights)],
  ({ copying, printing }) => (copying && printing ? null : deniedNotice(t('PDF avec les pages'))),
);

export const exportSummary = (app: AppWindow, format: SummaryFormat, sortBy: SummarySort, choices: SummaryChoices) =>
  app.run(t('résumé des commentaires'), async app => {
    await allCommentsRead(app);
    const pages = withChosenComments(app, choices);
    if (format === 'pdf') return openSheets(app, pages, choices);
    if (!(await agreesToUnlock(app))) return;
    const { summarizeComments } = await import('../../../../core/comments/summary/summarizeComments');
    const { attachmentNames } = choices;
    const summary = summarizeComments(pages, { sortBy, title: app.get(documentTitle), attachmentNames });
    const saved = await (format === 'word' ? saveWord(app, await summary.docx) : saveText(app, summary.text));
    setStatus(app, saved === null ? '' : t('Résumé enregistré : {saved}', { saved }));
  });

const saveWord = (app: AppWindow, bytes: Uint8Array) =>
  saveMade(app, bytes, t('{baseName} - commentaires.docx', { baseName: app.get(baseName) }), {
    name: t('Document Word'),
    extensions: ['docx'],
  });

/** Without a byte order mark, some programs take it for another encoding. */
const saveText = (app: AppWindow, text: string) =>
  saveMade(
    app,
    new TextEncoder().encode(`\ufeff${text}`),
    t('{baseName} - commentaires.txt', { baseName: app.get(baseName) }),
    { name: t('Texte'), extensions: ['txt'] },
  );

/** All pages of the document. What lies under marked zones is no more to be read than in a copy of the document. */
function withChosenComments(app: AppWindow, { shownOnly, pages: chosen }: SummaryChoices): Pages {
  const { listed } = app.get(commentsUi);
  const shown = shownOnly && listed && idsOf(listed);
  return adoptForeignRedactions(app.get(documentState).pages).map((page, index) => ({
    ...page,
    annotations:
      chosen?.has(index) === false ? [] : commentsLeft(page).filter(({ id }) => (shown ? shown.has(id) : true)),
  }));
}

/** The sheets open as a document of their own, protected as this one is. */
async function openSheets(
  app: ActionWindow,
  pages: Pages,
  { pages: chosen, includeEmpty, ...choices }: SummaryChoices,
) {
  const refusal = app.get(pagesRefusal);
  if (refusal) throw new Error(refusal);
  if (!(await unlockForSheets(app))) return;
  const document = app.get(documentState);
  const shown = pages.flatMap((page, index) => {
    const isShown = chosen?.has(index) !== false && (includeEmpty || page.annotations.length > 0);
    return isShown ? { page, number: index + 1 } : [];
  });
  const records = shown.map(({ page }) => page);
  const damaged = document.sources.find(({ id, damaged }) => damaged && records.some(page => page.sourceId === id));
  if (damaged) throw new Error(damagedNotice(damaged));
  const protection = await sheetProtection(app, document, records);

  const track = app.track(t('Préparation des feuilles'));
  // First the pages are written, then the sheets with them: one count, or it would begin again.
  const half = (first: boolean) => (done: number, total: number) =>
    track(Math.floor(((done / total + Number(!first)) * shown.length) / 2), shown.length);
  const { signal } = app;
  const flattened =
    records.length > 0
      ? await app.doc.build(records, {
          title: app.get(baseName),
          // What hidden layers hold has no place in a file that is handed out.
          flatten: { ...DEFAULT_FLATTEN, layers: true },
          plain: true,
          isPrint: true,
          signal,
          onProgress: half(true),
        })
      : undefined;
  const bytes = await commentSummaryInWorker(
    flattened?.bytes,
    shown.map(({ page, number }) => ({
      number,
      annotations: commentsToRead(page).map(({ annotation }) => annotation),
    })),
    { ...choices, title: app.get(documentTitle), protection, onProgress: half(false) },
    signal,
  );
  const name = t('{baseName} - résumé des commentaires.pdf', { baseName: app.get(baseName) });
  await openFiles(app, [
    {
      name,
      bytes,
      unsaved: true,
      password: await passwordForTabs(app, document.extras),
      removedTexts: allRemoved(app),
    },
  ]);
  setStatus(app, t('Résumé des commentaires ouvert dans un nouvel onglet : Ctrl + P pour l’imprimer.'));
}
