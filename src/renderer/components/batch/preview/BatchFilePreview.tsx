import './BatchFilePreview.css';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { extensionOf } from '../../../../core/attachments/canOpenAttachment';
import { type BatchRange, describeBatchRange } from '../../../../core/batch/range';
import { kindOfType } from '../../../../core/creation/fileKinds';
import { displaySize } from '../../../../core/document/pageSize';
import { t } from '../../../i18n';
import { readBatchFile } from '../../../pdf/batch/readBatchFile';
import type { BatchFile } from '../../../pdf/batch/runBatch';
import { describeLoadError, isPasswordError } from '../../../pdf/opening/describeLoadError';
import { useAppWindow } from '../../../window/hooks';
import { Dialog } from '../../kit/Dialog';
import { PageCanvas } from '../../kit/PageCanvas';
import { useMeasure } from '../../kit/useMeasure';
import { openPreview, type PreviewedFile, type PreviewedPage, previewPage } from './openPreview';

interface BatchFilePreviewProps {
  file: BatchFile | undefined;
  range: BatchRange | undefined;
}

/** One page of a file of the list, at the user's choice. */
export const BatchFilePreview = ({ file, range }: BatchFilePreviewProps) => (
  <section className="batch-preview" aria-label={t('Aperçu')}>
    {file ? (
      <FilePages key={`${file.location}|${file.inside ?? ''}`} file={file} range={range} />
    ) : (
      <p className="hint">{t('Cliquez sur un fichier de la liste pour voir son aperçu.')}</p>
    )}
  </section>
);

function FilePages({ file, range }: { file: BatchFile; range: BatchRange | undefined }) {
  const { name } = file;
  const { opened, note: whyNot } = usePreviewedFile(file);
  const [number, setNumber] = useState(1);
  const { page, note } = usePage(opened, number);
  const [isEnlarged, setEnlarged] = useState(false);
  if (!opened) return <p className="hint">{whyNot ?? t('Préparation de l’aperçu…')}</p>;

  const { pdf } = opened;
  const slider = pdf.numPages > 1 && (
    <input
      type="range"
      aria-label={t('Page de l’aperçu')}
      min={1}
      max={pdf.numPages}
      value={number}
      // The enlarged view holds nothing that a click beside it could lose.
      onInput={event => event.stopPropagation()}
      onChange={({ target }) => setNumber(Number(target.value))}
    />
  );
  if (!page) {
    return (
      <>
        <p className="hint">{note ?? t('Préparation de l’aperçu…')}</p>
        {slider}
      </>
    );
  }

  const toDo = range && describeBatchRange(range);
  const facts = [
    name,
    t('page {page} sur {count}', { page: page.pageIndex + 1, count: pdf.numPages }),
    page.isScanned !== undefined && (page.isScanned ? t('page numérisée (image seule)') : t('texte détecté')),
    toDo && t('à traiter : {x}', { x: toDo }),
  ];
  const caption = <p className="hint">{facts.filter(Boolean).join(' — ')}</p>;
  const close = () => setEnlarged(false);
  return (
    <>
      <ShownPage
        {...{ pdf, page, name, ...ORDINARY }}
        title={t('Double-clic : vue agrandie (Échap pour revenir)')}
        onDoubleClick={() => setEnlarged(true)}
      />
      {slider}
      {caption}
      {isEnlarged &&
        createPortal(
          <Dialog
            title={t('Aperçu : {name}', { name })}
            size="large"
            onClose={close}
            aside={<p className="hint">{t('Échap ou double-clic pour revenir.')}</p>}
          >
            <div className="batch-preview">
              <ShownPage {...{ pdf, page, name, ...ENLARGED }} onDoubleClick={close} />
              {slider}
              {caption}
            </div>
          </Dialog>,
          document.body,
        )}
    </>
  );
}

/** In pixels, and of the window. */
const ORDINARY = { mostWidth: 460, mostHeight: 0.5 };
const ENLARGED = { mostWidth: 1100, mostHeight: 0.7 };

interface ShownPageProps {
  pdf: PreviewedFile['pdf'];
  page: PreviewedPage;
  name: string;
  mostWidth: number;
  mostHeight: number;
  title?: string;
  onDoubleClick(): void;
}

function ShownPage({ pdf, page, name, mostWidth, mostHeight, title, onDoubleClick }: ShownPageProps) {
  const frame = useRef<HTMLDivElement>(null);
  const [room, setRoom] = useState(0);
  useMeasure(
    () => [frame.current],
    () => setRoom(frame.current?.clientWidth ?? 0),
  );
  const { width, height } = displaySize(page.size, 0);
  const scale = Math.min(Math.min(mostWidth, room) / width, (mostHeight * innerHeight) / height);
  return (
    <div ref={frame} className="batch-preview-page" role="img" aria-label={name} {...{ title, onDoubleClick }}>
      {room > 0 && <PageCanvas pdf={pdf} pageIndex={page.pageIndex} size={page.size} rotation={0} scale={scale} />}
    </div>
  );
}

/** It is read once, and stays open as long as it is shown. */
function usePreviewedFile(file: BatchFile) {
  const { platform } = useAppWindow();
  const [state, setState] = useState<{ opened?: PreviewedFile; note?: string }>({});
  const open = useEffectEvent(async (signal: AbortSignal) =>
    openPreview(await readBatchFile(platform, file, signal), signal),
  );
  const kind = kindOfType(extensionOf(file.name));
  const isConverted = kind === 'office' || kind === 'postscript';
  useEffect(() => {
    if (isConverted) return;
    const leaving = new AbortController();
    const { signal } = leaving;
    let end = () => {};
    open(signal).then(
      opened => {
        if (signal.aborted) return opened.end();
        end = opened.end;
        setState({ opened });
      },
      error => signal.aborted || setState({ note: noteOf(error) }),
    );
    return () => {
      leaving.abort();
      end();
    };
  }, [isConverted]);
  return isConverted
    ? { note: t('Pas d’aperçu pour ce type de fichier : il est converti en PDF au traitement.') }
    : state;
}

const noteOf = (error: unknown) =>
  isPasswordError(error) ? t('Fichier protégé par un mot de passe : pas d’aperçu.') : describeLoadError(error);

/** The last one stays until the next is known. */
function usePage(file: PreviewedFile | undefined, number: number) {
  const [state, setState] = useState<{ page?: PreviewedPage; note?: string }>({});
  useEffect(() => {
    if (!file) return;
    let isOver = false;
    previewPage(file, number).then(
      page => isOver || setState({ page }),
      error => isOver || setState({ note: describeLoadError(error) }),
    );
    return () => {
      isOver = true;
    };
  }, [file, number]);
  return state;
}
