/*
 * Turns a list of PDF forms into one table or XML file. One worker serves the whole run: it gets
 * the files one by one, keeps their answers, and at the end writes them and tells what was left
 * out or recalculated. Files that could not be read do not stop the run but are named in the
 * closing message. `formsOfFolder` supplies the dialog's list from a folder.
 */
import { samePath } from '../../../../shared/recentFolders';
import { someNames } from '../../../../shared/someNames';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { handOver } from '../../../pdf/workers/handOver';
import { startWorker } from '../../../pdf/workers/startWorker';
import { documentState } from '../../../state/document/document';
import { formDataUi } from '../../../state/forms/formData';
import { readForms } from '../../../state/forms/forms';
import { redactedFields } from '../../../state/forms/redactedFields';
import { setNotice, setStatus } from '../../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { type Added, pickListedFolder } from '../../files/list/addListed';
import { saveMade } from '../../files/saving/writeMade';
import type { CollectChoice } from './FormCollectDialog';

/** What other programs put beside an open file, or hide. */
const TEMPORARY = /^(?:~\$|\.)/;

/**
 * Leaves out names such as '~$a.pdf' or '.a.pdf' before the list is shown, so they are neither
 * counted nor read.
 */
export async function formsOfFolder(app: AppWindow, withSubfolders: boolean): Promise<Added> {
  const { files, message } = await pickListedFolder(app, t('Dossier des formulaires'), ['pdf'], withSubfolders);
  return { files: files.filter(({ name }) => !TEMPORARY.test(name)), message };
}

/** The fields that the user has marked for redaction, where he has this file open. */
async function markedIn(app: ActionWindow, location: string) {
  // Without a file on disk the empty path stands in. The marks of the open document count for its
  // own file alone.
  if (!samePath(location, app.get(documentState).file?.location ?? '')) return [];
  // The fields must have been read before `redactedFields` is asked for.
  await readForms(app);
  return [...app.get(redactedFields)];
}

const reasons = () => ({ fieldless: t('sans champ'), protected: t('protégé'), unreadable: t('illisible') });

/** The answers of all the forms as one file, where the user wants it. */
export const collectForms = (app: AppWindow, { files, format, open }: CollectChoice) =>
  app.run(t('export des formulaires'), async app => {
    // Takes the dialog away before the work starts.
    app.set(formDataUi, { collecting: false });
    const { call, end } = startWorker('formData', {});
    try {
      const notRead: string[] = [];
      // `done` is the index, so the progress shows how many files came before this one: 0 of 4 for
      // the first of four.
      for (const [done, { name, location }] of files.entries()) {
        app.track(t('Lecture de {name}', { name }))(done, files.length);
        const marked = await markedIn(app, location);
        // The second function catches failures of `readFile` alone. If the call to the worker
        // itself fails, the run ends with that error; files that are no proper PDF come back as a
        // `Reading` instead.
        const reading = await app.platform.readFile(location).then(
          ({ bytes }) => call('read', name, handOver(bytes), format, marked),
          () => 'unreadable' as const,
        );
        if (reading !== 'read') notRead.push(`${name} (${reasons()[reading]})`);
      }
      // A form without fields counts among those not read, though its row stays in the table. Two
      // files, one of them fieldless, give 1 exported and one note.
      const length = files.length - notRead.length;
      const notes = notRead.join(', ');
      // With nothing read, no table is offered for saving, and the notes say why.
      if (!length) return setNotice(app, t('Aucun formulaire lu{x}.', { x: notes && ` : ${notes}` }));

      const saved = await saveMade(
        app,
        await call('write', format, t('Fichier')),
        t('Données des formulaires.{format}', { format }),
        { name: format === 'csv' ? t('CSV (Excel)') : 'XML', extensions: [format] },
      );
      // Nothing was saved, so the progress text is cleared and nothing else is told.
      if (saved === null) return setStatus(app, '');
      const x = notes && t(' ; non lus : {notes}', { notes });
      const said = t('{length} formulaire(s) exporté(s) vers {saved}{x}.', { length, saved, x });
      // A count of 0 stays 0 here and is dropped from the message by `filter(Boolean)`. The worker
      // must still be running for this question and the next.
      const count = await call('redacted');
      const redacted =
        count &&
        t(
          '{count} {count|réponse n’en fait pas partie : elle est|réponses n’en font pas partie : elles sont} sous des zones à caviarder.',
          { count },
        );
      const outdated = await call('recalculated');
      const sums =
        outdated.length > 0 &&
        t('Calculs refaits, car le programme qui a rempli ces formulaires ne les avait pas faits : {names}.', {
          names: someNames(outdated),
        });
      // Comes after the saving, so a failure to open is only one more sentence and the saved file
      // remains.
      const notOpened = open ? await openTable(app, saved) : '';
      // A plain success goes to the status; whatever the user should know besides makes it a
      // notice.
      if (notes || sums || redacted || notOpened)
        setNotice(app, [said, sums, redacted, notOpened].filter(Boolean).join(' '));
      else setStatus(app, said);
    } finally {
      // Runs on the early returns and on errors too, so no worker is left behind.
      end();
    }
  });

/** Says why it did not open. */
const openTable = (app: AppWindow, location: string) =>
  app.platform.batch.openDataFile(location).then(
    () => '',
    error => t('Fichier enregistré, mais pas ouvert : {x}', { x: describeLoadError(error) }),
  );
