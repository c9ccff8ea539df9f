import './AttachmentsPanel.css';
import { type DragEvent, useMemo, useState } from 'react';
import { t } from '../../i18n';
import { attachmentPrefs } from '../../state/attachmentPrefs';
import { useAttachments } from '../../state/attachments';
import { documentState } from '../../state/document';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/Button';
import { classes } from '../kit/classes';
import { Checkbox } from '../kit/fields';
import { PanelTitle } from '../kit/PanelTitle';
import { AttachmentList } from './AttachmentList';
import { AttachmentOptions } from './AttachmentOptions';
import { attachDropped, attachFile } from './attachFiles';
import { combineAttached, isPdf, saveAllAttached } from './attachmentActions';
import { attachmentsEditable } from './mayAttach';
import { sortAttachments } from './sortAttachments';

export default function AttachmentsPanel() {
  const app = useAppWindow();
  const attachments = useAttachments();
  const { sorting, opensPanel } = useSlice(attachmentPrefs);
  const editable = useSlice(attachmentsEditable);
  const isFollowing = useSlice(documentState, state => state.following);
  const isPortfolio = useSlice(documentState, ({ extras }) => !!extras.portfolio);
  const files = useMemo(() => attachments && sortAttachments(attachments, sorting), [attachments, sorting]);
  const pdfs = files?.filter(isPdf) ?? [];
  const dropping = useDrop(editable, dropped => attachDropped(app, dropped));

  return (
    <section
      className={classes('attachments-panel', dropping.isOver && 'drop-here')}
      aria-label={t('Pièces jointes')}
      {...dropping.listeners}
    >
      <PanelTitle>{isPortfolio ? t('Porte-documents') : t('Pièces jointes')}</PanelTitle>
      <div className="attachment-tools">
        <Button icon="attach" disabled={!editable} onClick={() => attachFile(app)}>
          {t('Joindre un fichier…')}
        </Button>
        {pdfs.length > 1 && (
          <Button
            title={t('Ouvrir tous les PDF joints, réunis dans l’ordre de la liste, en un nouveau document')}
            onClick={() => combineAttached(app, pdfs)}
          >
            {`${t('Combiner les')} ${pdfs.length} ${t('PDF joints')}`}
          </Button>
        )}
        {files && files.length > 1 && !isFollowing && (
          <Button
            title={t('Toutes les pièces jointes, dans un dossier choisi')}
            onClick={() => saveAllAttached(app, files)}
          >
            {t('Enregistrer tout…')}
          </Button>
        )}
        {isPortfolio && files?.length && !isFollowing && (
          <Button
            icon="print"
            title={t(
              'Tous les fichiers imprimables (PDF, images, documents Office) réunis dans un nouveau document, boîte Imprimer ouverte',
            )}
            onClick={async () => (await import('./printPortfolio')).printPortfolio(app, files)}
          >
            {t('Imprimer le porte-documents…')}
          </Button>
        )}
      </div>
      {files?.length ? (
        <AttachmentList files={files} editable={editable} />
      ) : (
        <p className="hint">{files ? t('Aucun fichier joint à ce document.') : t('Lecture…')}</p>
      )}
      <footer>
        <AttachmentOptions />
        <Checkbox
          label={t('Ouvrir ce volet pour un document qui a des pièces jointes')}
          title={t('Le volet s’affiche dès l’ouverture d’un PDF qui contient des fichiers joints')}
          checked={opensPanel}
          onChange={opensPanel => app.set(attachmentPrefs, { opensPanel })}
        />
        <p className="hint">
          {t('Les programmes et scripts joints ne s’ouvrent jamais directement : enregistrez-les d’abord.')}
        </p>
      </footer>
    </section>
  );
}

/** Files from the desktop: elsewhere in the window they open. */
function useDrop(enabled: boolean, take: (files: File[]) => unknown) {
  const [isOver, setIsOver] = useState(false);
  const hasFiles = (drag: DragEvent) => enabled && drag.dataTransfer.types.includes('Files');
  const listeners = {
    onDragOver(drag: DragEvent) {
      if (!hasFiles(drag)) return;
      drag.preventDefault();
      drag.dataTransfer.dropEffect = 'copy';
      setIsOver(true);
    },
    onDragLeave: (drag: DragEvent) =>
      drag.currentTarget.contains(drag.relatedTarget as Node | null) || setIsOver(false),
    onDrop(drag: DragEvent) {
      setIsOver(false);
      if (!hasFiles(drag)) return;
      drag.preventDefault();
      take([...drag.dataTransfer.files]);
    },
  };
  return { isOver, listeners };
}
