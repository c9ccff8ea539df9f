import type { CombineFile } from '../../../core/build/combineFiles';
import type { Attachment } from '../../../core/document/attachment';
import { withoutPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { asPdf } from '../../pdf/asPdf';
import { combineInWorker } from '../../pdf/building/combineInWorker';
import { attachmentBytes } from '../../state/attachments/attachments';
import { documentState } from '../../state/document/document';
import { setNotice, setStatus } from '../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { factsInWorker } from '../files/incoming/factsInWorker';
import { openFiles } from '../files/opening/openDocuments';
import { withContents } from './attachmentActions';

/** What can be printed of the attached files comes into one new document, whose print dialog opens. */
export const printPortfolio = (app: AppWindow, files: readonly Attachment[]) =>
  withContents(app, t('impression'), async app => {
    const { parts, left } = await printableParts(app, files);
    if (parts.length === 0) return setNotice(app, t('Aucun fichier imprimable dans le porte-documents.'));
    const { bytes, pages: count } = await combineInWorker(
      parts,
      { bookmarks: true, keepExtension: true, title: t('Porte-documents') },
      app.signal,
    );
    const stem = withoutPdf(app.get(documentState).file?.name ?? t('Porte-documents'));
    await openFiles(app, [{ name: `${stem} (impression).pdf`, bytes, print: true }]);
    const x = left.length ? t(' ; non imprimés (protégés ou d’un autre type) : {list}', { list: left.join(', ') }) : '';
    setStatus(
      app,
      t('{length} fichier(s) du porte-documents réunis pour l’impression ({count} page(s)){x}.', {
        length: parts.length,
        count,
        x,
      }),
    );
  });

async function printableParts(app: ActionWindow, files: readonly Attachment[]) {
  const facts = factsInWorker();
  const parts: CombineFile[] = [];
  const left: string[] = [];
  try {
    for (const [index, file] of files.entries()) {
      const { name } = file;
      app.track(() => t('Préparation de « {name} »…', { name }))(index, files.length);
      const bytes = await attachmentBytes(app, file);
      const pdf = bytes && (await asPdf(app.platform, { name, bytes }, app.signal).catch(() => undefined));
      const { pages, lock } = pdf ? await facts.read(pdf) : {};
      if (pdf && pages && !lock) parts.push({ name, bytes: pdf.bytes });
      else left.push(name);
    }
    return { parts, left };
  } finally {
    facts.end();
  }
}
