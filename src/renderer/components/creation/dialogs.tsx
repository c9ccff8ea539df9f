import { lazy } from 'react';
import { extensionOf } from '../../../core/attachments/canOpenAttachment';
import { kindOfType } from '../../../core/creation/fileKinds';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { attachmentsEditable } from '../attachments/mayAttach';
import type { FileToConvert } from '../files/incoming/convertFiles';
import { ChoiceDialog } from '../kit/ChoiceDialog';
import { creationUi } from './creationUi';

const OfficePagesDialog = lazy(async () => ({ default: (await import('./OfficePagesDialog')).OfficePagesDialog }));

type Files = readonly FileToConvert[];

async function importAll(app: AppWindow, files: Files, joined: boolean) {
  const { importFiles } = await import('./importFiles');
  await importFiles(app, files, { joined });
}

export function FilesToConvertHost() {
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
      ]}
      onChoose={choice => {
        close();
        void importAll(app, files, choice === 'combine');
      }}
      onClose={close}
    />
  );
}

interface DropChoice {
  id: string;
  label: string;
  suits?(app: AppWindow, files: Files): boolean;
  run(app: AppWindow, files: Files): unknown;
}

/** What can become of files that are dropped on a document. */
const DROP_CHOICES: readonly DropChoice[] = [
  {
    id: 'combine',
    label: t('Les ouvrir en un seul PDF (réunis dans l’ordre)'),
    suits: (_app, { length }) => length > 1,
    run: (app, files) => importAll(app, files, true),
  },
  {
    id: 'open',
    label: t('Les ouvrir en PDF (un document par fichier)'),
    run: (app, files) => importAll(app, files, false),
  },
  {
    id: 'insert',
    label: t('Insérer leurs pages dans le document ouvert'),
    suits: app => !app.get(documentState).following && !app.get(authorRights).assemblyDenied,
    run: async (app, files) => (await import('./insertFiles')).insertFiles(app, files),
  },
  {
    id: 'attach',
    label: t('Les joindre au document (pièces jointes)'),
    suits: app => app.get(attachmentsEditable),
    run: async (app, files) => (await import('../attachments/attachGiven')).attachGiven(app, files),
  },
  {
    id: 'stamp',
    label: t('En faire un tampon'),
    suits: (_app, [file, other]) => !other && kindOfType(extensionOf(file?.name ?? '')) === 'image',
    run: async (app, files) => (await import('../stamps/stampOfGiven')).stampOfGiven(app, files),
  },
];

const MOST_NAMED = 8;

export function DroppedFilesHost() {
  const app = useAppWindow();
  const { dropChoice: files } = useSlice(creationUi);
  if (!files) return null;
  const close = () => app.set(creationUi, { dropChoice: null });
  const { length } = files;
  const join = length > MOST_NAMED ? t('{length} fichier(s)', { length }) : files.map(({ name }) => name).join(', ');
  const choices = DROP_CHOICES.filter(({ suits }) => !suits || suits(app, files));
  return (
    <ChoiceDialog
      title={t('Fichiers déposés')}
      text={t('{join} : que voulez-vous en faire ?', { join })}
      choices={choices.map(({ id, label }) => [id, label] as const)}
      onChoose={chosen => {
        close();
        void choices.find(({ id }) => id === chosen)?.run(app, files);
      }}
      onClose={close}
    />
  );
}

export function OfficePagesHost() {
  const app = useAppWindow();
  const { officeChoice: files } = useSlice(creationUi);
  if (!files) return null;
  const close = () => app.set(creationUi, { officeChoice: null });
  return (
    <OfficePagesDialog
      names={files.map(({ name }) => name)}
      onConvert={async pages => {
        close();
        await (await import('./officeToPdf')).convertOfficeFiles(app, files, pages);
      }}
      onClose={close}
    />
  );
}
