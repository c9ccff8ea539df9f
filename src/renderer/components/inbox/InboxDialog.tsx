/*
 * Lists the files of one folder, previews one of them and opens them one by one. The settings
 * belong to the caller: a change goes out through onSettings and takes effect when it comes back
 * as a prop, and a new folder then starts a fresh reading. The list, the chosen location, the
 * locations already tried and the last error live here. Which file is shown and which comes next
 * are worked out from these at each drawing, so a new list needs no other update.
 */
import './InboxDialog.css';
import { useEffect, useEffectEvent, useState } from 'react';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { FileReference } from '../../platform/batch';
import { onWindows } from '../../platform/onWindows';
import type { InboxSettings } from '../../state/ocr/inbox';
import { Button } from '../kit/controls/Button';
import { Checkbox, Row, Trouble } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { InboxPreview, type PreviewFile } from './InboxPreview';
import { useFolderChanges } from './useFolderChanges';

interface InboxDialogProps {
  settings: InboxSettings;
  /** The watched folder takes what arrives there. */
  isWatched: boolean;
  /**
   * Gets just the fields that change, so the caller has to merge them into the rest.
   */
  onSettings(changed: Partial<InboxSettings>): void;
  /** Null when the user cancels. */
  pickFolder(): Promise<string | null>;
  /**
   * May reject: a reading started here then shows the reason and keeps the former list.
   */
  list(folder: string): Promise<readonly FileReference[]>;
  preview: PreviewFile;
  /** Fails with a sentence for the user. */
  onOpen(file: FileReference): Promise<void>;
  onClose(): void;
}

/** The scans that wait in the folder of the scanner. It stays open: one after the other is looked at and opened. */
export function InboxDialog({
  settings,
  isWatched,
  onSettings,
  pickFolder,
  list,
  preview,
  ...props
}: InboxDialogProps) {
  const { onOpen, onClose } = props;
  const { folder, moveAfterOpen, notify } = settings;
  // Undefined until a first reading succeeds, which is shown differently from an empty folder.
  const [files, setFiles] = useState<readonly FileReference[]>();
  const [chosen, setChosen] = useState<string>();
  /** Opened, or found unreadable, while the dialog was there. Some stay in the folder. */
  const [tried, setTried] = useState<ReadonlySet<string>>(new Set());
  const [trouble, setTrouble] = useState('');
  const [isOpening, setOpening] = useState(false);
  // Found by location, since each reading may bring new objects. When the chosen file is gone, for
  // example moved after it was opened, the first one takes its place.
  const file = files?.find(({ location }) => location === chosen) ?? files?.[0];
  // The first not tried yet: of a, b and c with a tried, it is b. Once all were tried, it starts
  // again at the top.
  const next = files?.find(({ location }) => !tried.has(location)) ?? files?.[0];

  // As an effect event it uses the current list function without making the effect below depend on
  // it. Without a folder the list is empty and nothing is asked.
  const read = useEffectEvent(async (from: string, isOutdated: () => boolean = () => false) => {
    try {
      const found = from ? await list(from) : [];
      if (!isOutdated()) setFiles(found);
    } catch (error) {
      if (!isOutdated()) setTrouble(describeLoadError(error));
    }
  });
  // A slow answer for the former folder, or one after closing, is dropped and can't replace the
  // list of the new folder.
  useEffect(() => {
    let isOver = false;
    void read(folder, () => isOver);
    return () => {
      isOver = true;
    };
  }, [folder]);

  useFolderChanges(folder, list, found => {
    // What the user looks at is what « Ouvrir » opens, whichever scan comes before it now.
    setChosen(file?.location);
    setFiles(found);
  });

  async function refresh() {
    setTrouble('');
    await read(folder);
  }
  async function open(wanted: FileReference | undefined) {
    // A double click in the list gets here even while the buttons are disabled, so a second
    // opening is stopped here.
    if (!wanted || isOpening) return;
    setTrouble('');
    setOpening(true);
    setChosen(wanted.location);
    // Noted before the attempt, so that a file that fails is passed over by « Ouvrir le suivant »
    // too. React needs a new set to notice the change.
    setTried(new Set([...tried, wanted.location]));
    try {
      await onOpen(wanted);
      // The opened file may have been moved away. read deals with its own errors, so the catch
      // below is for onOpen.
      await read(folder);
    } catch (error) {
      setTrouble(describeLoadError(error));
    } finally {
      setOpening(false);
    }
  }
  // Picking the same folder again keeps the list: the effect would not run for an unchanged
  // folder, and the dialog would go on saying « Lecture… ».
  async function chooseFolder() {
    const picked = await pickFolder();
    if (picked === null) return;
    // The scans of the other folder can't be opened from here any more.
    if (picked !== folder) setFiles(undefined);
    setTrouble('');
    onSettings({ folder: picked });
  }

  const refusal = !folder && t('Choisissez un dossier.');
  const aside = (
    <>
      <Button disabled={!folder} onClick={refresh}>
        {t('Actualiser')}
      </Button>
      <Button disabled={!next || isOpening} onClick={() => open(next)}>
        {t('Ouvrir le suivant')}
      </Button>
    </>
  );
  // The preview has the location as its key, so another file gets a new one with no state left
  // from the last.
  return (
    <Dialog
      title={t('Boîte de réception des numérisations')}
      size="large"
      onClose={onClose}
      closeLabel={t('Fermer')}
      answer={{ label: t('Ouvrir'), give: () => open(file), refusal, disabled: !file || isOpening }}
      aside={aside}
    >
      <Row>
        <span>{t('Dossier :')}</span>
        <strong className="inbox-folder" title={folder}>
          {folder || t('(aucun : choisissez le dossier où le scanner dépose ses fichiers)')}
        </strong>
        <Button onClick={chooseFolder}>{t('Choisir…')}</Button>
      </Row>
      <Checkbox
        label={t('Ranger le fichier dans « Traités » une fois ouvert')}
        checked={moveAfterOpen}
        onChange={moveAfterOpen => onSettings({ moveAfterOpen })}
      />
      <div className="inbox-panes">
        <ul className="inbox-files" aria-label={t('Numérisations en attente')}>
          {files?.map(each => (
            <li key={each.location}>
              <button
                type="button"
                aria-current={each === file}
                onClick={() => setChosen(each.location)}
                onDoubleClick={() => open(each)}
              >
                {each.name}
              </button>
            </li>
          ))}
          {!files?.length && (
            <li className="hint">{files ? t('Aucune numérisation en attente.') : !trouble && t('Lecture…')}</li>
          )}
        </ul>
        <InboxPreview key={file?.location} file={file} preview={preview} />
      </div>
      <Trouble>{trouble}</Trouble>
      <Checkbox
        label={
          onWindows
            ? t(
                'Activer les notifications : icône dans la zone de notification de Windows, bulle à chaque nouvelle numérisation',
              )
            : t('Activer les notifications : icône dans la zone de notification, bulle à chaque nouvelle numérisation')
        }
        checked={notify}
        onChange={notify => onSettings({ notify })}
      />
      <p className="hint">
        {isWatched
          ? t(
              'Le dossier surveillé convertit tout seul ce qui arrive ici : ces numérisations n’attendent pas et ne sont pas signalées.',
            )
          : t(
              'Tant qu’Ostrel PDF est ouvert, l’arrivée d’une nouvelle numérisation est signalée en bas de la fenêtre.',
            )}
      </p>
    </Dialog>
  );
}
