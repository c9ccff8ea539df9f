/*
 * Three dialogs that put files before the user and pass them on with the answer. Each reads its
 * own field of `creationUi` and draws nothing while that is null. An answer or a dismissal sets
 * the field back to null, which closes the dialog; the work starts after that.
 */
import { DROP_CHOICES, type DropChoiceId } from '../../dropChoices';
import { t } from '../../i18n';
import { provided } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { ChoiceDialog } from '../kit/dialogs/ChoiceDialog';
import { creationUi } from './creationUi';
import { importFiles } from './importFiles';
import { mailAsPdf } from './mailAsPdf';
import { OfficePagesDialog } from './OfficePagesDialog';

export function FilesToConvert() {
  const app = useAppWindow();
  const { importChoice: files } = useSlice(creationUi);
  if (!files) return null;
  const close = () => app.set(creationUi, { importChoice: null });
  return (
    <ChoiceDialog
      title={t('{length} fichiers à convertir', { length: files.length })}
      text={t('Réunir tous les fichiers dans un seul PDF, ou faire un PDF par fichier ?')}
      choices={[
        ['combine', t('Un seul PDF (réunis dans l’ordre)')],
        ['separate', t('Un PDF par fichier')],
        ['mail', t('Un PDF par fichier, joints à un nouvel e-mail (sans les enregistrer)')],
      ]}
      onChoose={choice => {
        close();
        // 'separate' needs no case of its own: it is what remains, with `joined` false.
        void (choice === 'mail' ? mailAsPdf(app, files) : importFiles(app, files, { joined: choice === 'combine' }));
      }}
      onClose={close}
    />
  );
}

/**
 * Up to this many files are listed by name: eight are spelled out, nine read « 9 fichier(s) ».
 */
const MOST_NAMED = 8;

export function DroppedFiles() {
  const app = useAppWindow();
  const { dropChoice: files } = useSlice(creationUi);
  const { dropChoices } = useSlice(provided);
  if (!files) return null;
  const close = () => app.set(creationUi, { dropChoice: null });
  const { length } = files;
  const join = length > MOST_NAMED ? t('{length} fichier(s)', { length }) : files.map(({ name }) => name).join(', ');
  // The order of the buttons is that of `DROP_CHOICES`, whichever feature provides them. A choice
  // is left out if no feature provides it or if its `suits` refuses these files; without `suits`
  // it fits any files.
  const choices = (Object.keys(DROP_CHOICES) as DropChoiceId[]).filter(id => {
    const choice = dropChoices[id];
    return choice && (choice.suits?.(app, files) ?? true);
  });
  return (
    <ChoiceDialog
      title={t('Fichiers déposés')}
      text={t('{join} : que voulez-vous en faire ?', { join })}
      choices={choices.map(id => [id, DROP_CHOICES[id]] as const)}
      onChoose={chosen => {
        // `files` is held by this closure, so clearing the state doesn't take them from the action
        // that follows.
        close();
        void dropChoices[chosen]?.run(app, files);
      }}
      onClose={close}
    />
  );
}

export function OfficePages() {
  const app = useAppWindow();
  const { officeChoice: files } = useSlice(creationUi);
  if (!files) return null;
  const close = () => app.set(creationUi, { officeChoice: null });
  return (
    <OfficePagesDialog
      names={files.map(({ name }) => name)}
      onConvert={async pages => {
        // The dialog closes before the converter is even loaded, so it can't be answered twice
        // meanwhile.
        close();
        await (await import('./officeToPdf')).convertOfficeFiles(app, files, pages);
      }}
      onClose={close}
    />
  );
}
