/*
 * Runs the dialog in which stamps are created from text or a picture, imported, exported and
 * deleted. The inputs of both tabs are held here, so switching tabs loses nothing, while the kept
 * stamps come from the parent through the props. Creating, picking, transferring and deleting all
 * go through work.start, whose running state also disables the transfer buttons.
 */
import './StampDialog.css';
import { useState } from 'react';
import type { CustomStamp } from '../../../core/comments/customStamp';
import { t } from '../../i18n';
import type { StampFormat } from '../../pdf/pictures/stampFiles';
import { setStatus } from '../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { Dialog } from '../kit/dialogs/Dialog';
import { Heading } from '../kit/dialogs/Section';
import { TabList } from '../kit/dialogs/Tabs';
import { useDialogWork, WorkFields } from '../kit/dialogs/useDialogWork';
import { KeptStamps } from './KeptStamps';
import { PictureStampFields } from './PictureStampFields';
import { StampExportChoice } from './StampExportChoice';
import { tellNewStamp } from './stampActions';
import { NEW_TEXT_STAMP, TextStampFields, textStamp } from './TextStampFields';
import { TransferButtons } from './TransferButtons';

export interface StampDialogProps {
  stamps: readonly CustomStamp[];
  /** Made from an area of a page: it only waits for its name. */
  initial?: CustomStamp | undefined;
  /** These fail with a sentence for the user. Null when he has chosen nothing. */
  pickFile(app: ActionWindow): Promise<CustomStamp | null>;
  /**
   * Awaited before any input is cleared, so a rejection leaves what the user has entered.
   */
  onCreate(stamp: CustomStamp): Promise<void>;
  onImportFolder(app: AppWindow): Promise<unknown>;
  onExport(app: AppWindow, format: StampFormat): Promise<unknown>;
  onDelete(stamp: CustomStamp): Promise<void>;
  onClose(): void;
}

const TABS = [
  ['text', t('Tampon texte')],
  ['image', t('Image ou PDF')],
] as const;

/** « Mes tampons » */
export function StampDialog(props: StampDialogProps) {
  const { stamps, initial, pickFile, onCreate, onImportFolder, onExport, onDelete, onClose } = props;
  const work = useDialogWork(t('tampons'), () => {});
  // A draft made from a page is a picture, so its tab comes first.
  const [kind, setKind] = useState<'text' | 'image'>(initial ? 'image' : 'text');
  const [typed, setTyped] = useState(NEW_TEXT_STAMP);
  const [picked, setPicked] = useState(initial);
  // Starts empty even with a draft, whose field then shows its placeholder; picking a file fills
  // it.
  const [name, setName] = useState('');
  const [exporting, setExporting] = useState(false);
  // Either false or the sentence that says what is missing, which the dialog gets as its refusal.
  // A picture without a name isn't refused, since it has a label to fall back on.
  const missing =
    kind === 'text' ? !typed.text.trim() && t('Saisissez le texte du tampon.') : !picked && t('Choisissez un fichier.');

  const create = () =>
    work.start(async app => {
      // For a picture, a name typed as '  Visa ' gives the label 'Visa', and one of spaces alone
      // leaves the picture's own label.
      const stamp = kind === 'text' ? textStamp(typed) : picked && { ...picked, label: name.trim() || picked.label };
      // Also narrows the type: without a picked file there is no stamp to create.
      if (!stamp?.label) throw new Error(t('Saisissez le texte du tampon.'));
      await onCreate(stamp);
      // A draft was the reason for opening the dialog, so it closes when that is created. If the
      // user has gone to the text tab instead, the dialog stays open and the draft remains picked.
      if (initial && kind === 'image') {
        onClose();
        return tellNewStamp(app, stamp);
      }
      setStatus(app, t('Tampon « {text} » créé.', { text: stamp.label }));
      // Only the text is emptied; the other choices stay for the next stamp.
      if (kind === 'text') return setTyped({ ...typed, text: '' });
      setPicked(undefined);
      setName('');
    });

  const pick = () =>
    work.start(async app => {
      const stamp = await pickFile(app);
      // Choosing nothing leaves an earlier picture and its name in place.
      if (!stamp) return;
      setPicked(stamp);
      // A new file brings its own label, which replaces a name typed for the former one.
      setName(stamp.label);
    });

  // Serves import and export alike. The export choice closes before the work starts, so it doesn't
  // stay open whatever the outcome.
  function transfer(action: (app: AppWindow) => Promise<unknown>) {
    setExporting(false);
    void work.start(action);
  }

  return (
    <Dialog
      title={t('Mes tampons')}
      size="medium"
      className="dialog-columns stamp-dialog"
      onClose={onClose}
      closeLabel={t('Fermer')}
      answer={{ label: t('Créer'), give: create, refusal: missing }}
      work={work}
      aside={
        <TransferButtons
          importLabel={t('Importer un dossier…')}
          count={stamps.length}
          exporting={exporting}
          disabled={work.running}
          onImport={() => transfer(onImportFolder)}
          onExporting={setExporting}
        />
      }
    >
      <div>
        <WorkFields work={work}>
          <TabList label={t('Type de tampon')} current={kind} tabs={TABS} onChange={setKind} />
          {kind === 'text' ? (
            <TextStampFields typed={typed} onChange={setTyped} />
          ) : (
            <PictureStampFields picked={picked} name={name} isDraft={!!initial} onPick={pick} onName={setName} />
          )}
        </WorkFields>
        {exporting && (
          <StampExportChoice
            count={stamps.length}
            onExport={format => transfer(app => onExport(app, format))}
            onCancel={() => setExporting(false)}
          />
        )}
      </div>
      <div>
        <Heading icon="save" count={stamps.length}>
          {t('Tampons enregistrés sur ce poste')}
        </Heading>
        <KeptStamps stamps={stamps} onDelete={stamp => void work.start(() => onDelete(stamp))} />
      </div>
    </Dialog>
  );
}
