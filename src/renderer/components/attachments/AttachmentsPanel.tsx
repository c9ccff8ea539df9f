/*
 * Puts together the attachments panel: the buttons for the whole set, the entries themselves and
 * the settings at the foot. The attachments are sorted once here, and the list, the combined
 * document and the bulk actions all work from that same order. A portfolio swaps the plain list
 * for `PortfolioView` and has its own buttons. Files can be added by button or by dropping, both
 * only where the document is editable and not a portfolio.
 */
import './AttachmentsPanel.css';
import { useMemo } from 'react';
import { t } from '../../i18n';
import { attachmentPrefs } from '../../state/attachments/attachmentPrefs';
import { useAttachments } from '../../state/attachments/attachments';
import { documentState } from '../../state/document/document';
import { searchInFiles } from '../../state/search/folderSearch';
import { useAppWindow, useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { Button } from '../kit/controls/Button';
import { Checkbox } from '../kit/controls/fields';
import { PanelTitle } from '../kit/PanelTitle';
import { AttachmentList } from './AttachmentList';
import { AttachmentOptions } from './AttachmentOptions';
import { attachDropped, attachFile } from './attachFiles';
import { combineAttached, isPdf, saveAllAttached } from './attachmentActions';
import { attachmentsEditable } from './mayAttach';
import { PortfolioView } from './portfolio/PortfolioView';
import { sortAttachments } from './sortAttachments';
import { useFileDrop } from './useFileDrop';

export default function AttachmentsPanel() {
  const app = useAppWindow();
  const attachments = useAttachments();
  const { sorting, opensPanel } = useSlice(attachmentPrefs);
  const editable = useSlice(attachmentsEditable);
  const isFollowing = useSlice(documentState, state => state.following);
  const edition = useSlice(documentState, state => state.edition);
  const portfolio = useSlice(documentState, ({ extras }) => extras.portfolio);
  // Sorted again only when the attachments or the order change. Until the attachments have been
  // read this stays falsy, which the view below shows as reading; an empty array means that there
  // are none.
  const files = useMemo(() => attachments && sortAttachments(attachments, sorting), [attachments, sorting]);
  // Filtering keeps the order, so the PDFs are combined as they stand in the list.
  const pdfs = files?.filter(isPdf) ?? [];
  // Dropping follows the same rule as the button for attaching: a portfolio takes no files here
  // even if it is editable.
  const dropping = useFileDrop(editable && !portfolio, dropped => attachDropped(app, dropped));

  // Which buttons show depends on the counts: combining needs two PDFs, saving all needs two
  // files, while searching and printing a portfolio need one PDF and one file. Saving all and
  // printing are also left out while `following` is set. The modules for searching and printing
  // are loaded on the first click. `PortfolioView` has the edition as its key, so a new edition
  // mounts it afresh and drops the state it held.
  return (
    <section
      className={classes('attachments-panel', dropping.isOver && 'drop-here')}
      aria-label={t('Pièces jointes')}
      {...dropping.listeners}
    >
      <PanelTitle>{portfolio ? t('Porte-documents') : t('Pièces jointes')}</PanelTitle>
      <div className="attachment-tools">
        {!portfolio && (
          <Button icon="attach" disabled={!editable} onClick={() => attachFile(app)}>
            {t('Joindre un fichier…')}
          </Button>
        )}
        {pdfs.length > 1 && (
          <Button
            title={t('Ouvrir tous les PDF joints, réunis dans l’ordre de la liste, en un nouveau document')}
            onClick={() => combineAttached(app, pdfs)}
          >
            {`${t('Combiner les')} ${pdfs.length} ${t('PDF joints')}`}
          </Button>
        )}
        {!portfolio && files && files.length > 1 && !isFollowing && (
          <Button
            title={t('Toutes les pièces jointes, dans un dossier choisi')}
            onClick={() => saveAllAttached(app, files)}
          >
            {t('Enregistrer tout…')}
          </Button>
        )}
        {portfolio && files && pdfs.length > 0 && (
          <Button
            icon="find"
            title={t('Chercher un mot ou une expression dans tous les PDF du porte-documents')}
            onClick={async () =>
              searchInFiles(app, (await import('../search/files/searchPlaces')).portfolioPlace(files))
            }
          >
            {t('Rechercher dans le porte-documents…')}
          </Button>
        )}
        {portfolio && files && files.length > 0 && !isFollowing && (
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
      {files && portfolio ? (
        <PortfolioView key={edition} attachments={files} layout={portfolio} />
      ) : files?.length ? (
        <AttachmentList files={files} />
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
