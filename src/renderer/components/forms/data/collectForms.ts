import { type CollectedForm, collectCsv, collectXml } from '../../../../core/forms/data/collectedForms';
import { t } from '../../../i18n';
import { describeLoadError, isPasswordError } from '../../../pdf/describeLoadError';
import { formDataUi } from '../../../state/formData';
import { setNotice, setStatus } from '../../../state/status';
import type { AppWindow } from '../../../window/appWindow';
import { startAnswerReader } from './answerReader';
import type { CollectChoice } from './FormCollectDialog';

/** What Office and other programs put beside an open file, or hide. */
const TEMPORARY = /^(?:~\$|\.)/;

export async function formsOfFolder(app: AppWindow, withSubfolders: boolean) {
  const files = await app.platform.batch.pickFolderFiles(t('Dossier des formulaires'), ['pdf'], withSubfolders);
  return files.filter(({ name }) => !TEMPORARY.test(name));
}

/** The answers of all the forms as one file, where the user wants it. */
export const collectForms = (app: AppWindow, { files, format, open }: CollectChoice) =>
  app.run(t('export des formulaires'), async app => {
    app.set(formDataUi, { collecting: false });
    const forms: CollectedForm[] = [];
    const notRead: string[] = [];
    const reader = startAnswerReader();
    try {
      for (const [done, { name, location }] of files.entries()) {
        app.track(t('Lecture de {name}', { name }))(done, files.length);
        try {
          const { bytes } = await app.platform.readFile(location);
          forms.push({ file: name, values: await reader.read(bytes) });
        } catch (error) {
          notRead.push(`${name} (${isPasswordError(error) ? t('protégé') : t('illisible')})`);
        }
      }
    } finally {
      reader.end();
    }
    const notes = notRead.join(', ');
    if (forms.length === 0) return setNotice(app, t('Aucun formulaire lu{x}.', { x: notes && ` : ${notes}` }));

    const text = format === 'csv' ? collectCsv(forms) : collectXml(forms);
    const saved = await app.platform.saveFile(
      new TextEncoder().encode(text),
      t('Données des formulaires.{format}', { format }),
      { name: format === 'csv' ? t('CSV (Excel)') : 'XML', extensions: [format] },
    );
    if (saved === null) return setStatus(app, '');

    const { length } = forms;
    const x = notes && t(' ; non lus : {notes}', { notes });
    const tell = notes ? setNotice : setStatus;
    tell(app, t('{length} formulaire(s) exporté(s) vers {saved}{x}.', { length, saved, x }));
    if (!open) return;
    await app.platform.batch.openDataFile(saved).catch(error => {
      setNotice(app, t('Fichier enregistré, mais pas ouvert : {x}', { x: describeLoadError(error) }));
    });
  });
