/*
 * Shows a page of the file selected in the batch list, with a slider and a line of facts. Control
 * runs through two hooks: `usePreviewedFile` reads and opens the file, then `usePage` loads the
 * page whose number the slider holds. Each yields a result or a note that says why there is none,
 * and a waiting text is shown while there is neither. Leaving the file aborts an opening under way
 * and closes a document already open.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { type BatchRange, describeBatchRange } from '../../../../core/batch/range';
import { kindOfType } from '../../../../core/creation/fileKinds';
import { extensionOf } from '../../../../core/document/canOpenAttachment';
import { t } from '../../../i18n';
import { readBatchFile } from '../../../pdf/batch/readBatchFile';
import type { BatchFile } from '../../../pdf/batch/runBatch';
import { describeLoadError, isPasswordError } from '../../../pdf/opening/describeLoadError';
import { useAppWindow } from '../../../window/hooks';
import { PageSlider } from '../../kit/controls/PageSlider';
import { EnlargeablePage } from './EnlargeablePage';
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

/**
 * Mounted under a key made of the file's location and its place inside a portfolio. Another file
 * therefore starts afresh at page 1, and the hooks never have to clear the state of the one
 * before.
 */
function FilePages({ file, range }: { file: BatchFile; range: BatchRange | undefined }) {
  const { name } = file;
  const { opened, note: whyNot } = usePreviewedFile(file);
  const [number, setNumber] = useState(1);
  // Called before the early return, because hooks must run in the same order at each render; it
  // does nothing while `opened` is undefined.
  const { page, note } = usePage(opened, number);
  if (!opened) return <p className="hint">{whyNot ?? t('Préparation de l’aperçu…')}</p>;

  const { pdf } = opened;
  const slider = pdf.numPages > 1 && <PageSlider count={pdf.numPages} page={number} onPage={setNumber} />;
  // The slider stays under the note, so that a page which can't be shown doesn't block the way to
  // the others.
  if (!page) {
    return (
      <>
        <p className="hint">{note ?? t('Préparation de l’aperçu…')}</p>
        {slider}
      </>
    );
  }

  const toDo = range && describeBatchRange(range);
  // The number comes from the loaded page and not from the slider: while page 5 is loading, page 2
  // is still on show and the caption still says 2.
  const facts = [
    name,
    t('page {page} sur {count}', { page: page.pageIndex + 1, count: pdf.numPages }),
    textOf(page),
    toDo && t('à traiter : {x}', { x: toDo }),
  ];
  return (
    <EnlargeablePage
      pdf={pdf}
      pageIndex={page.pageIndex}
      size={page.size}
      name={name}
      slider={slider}
      caption={facts.filter(Boolean).join(' — ')}
    />
  );
}

/**
 * Unreadable text is told first, even on a scanned page. Pictures have `isScanned` undefined and
 * give an empty string, which the caption leaves out.
 */
function textOf({ isScanned, hasUnreadable }: PreviewedPage) {
  if (hasUnreadable) return t('texte illisible, à reconnaître');
  return isScanned === undefined ? '' : isScanned ? t('page numérisée (image seule)') : t('texte détecté');
}

/** The file is read once, and stays open as long as it is shown. */
function usePreviewedFile(file: BatchFile) {
  const { platform } = useAppWindow();
  const [state, setState] = useState<{ opened?: PreviewedFile; note?: string }>({});
  // An effect event sees the latest platform and file without being a dependency, so a new object
  // for the same file doesn't open it again.
  const open = useEffectEvent(async (signal: AbortSignal) =>
    openPreview(await readBatchFile(platform, file, signal), signal),
  );
  const kind = kindOfType(extensionOf(file.name));
  const isConverted = kind === 'office' || kind === 'postscript';
  useEffect(() => {
    // Office and PostScript files are not even read, as the note returned below takes the place of
    // the state.
    if (isConverted) return;
    const leaving = new AbortController();
    const { signal } = leaving;
    // Does nothing until the file is open, because the cleanup can run before that.
    let end = () => {};
    open(signal).then(
      opened => {
        // The cleanup has already run with the empty `end`, so a document that arrives this late
        // has to be closed here or it would stay open.
        if (signal.aborted) return opened.end();
        end = opened.end;
        setState({ opened });
      },
      error => signal.aborted || setState({ note: noteOf(error) }),
    );
    // Aborting stops an opening under way, and `end` closes one that is complete; which of them
    // matters depends on when the user leaves.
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

/** The last page stays until the next is known. */
function usePage(file: PreviewedFile | undefined, number: number) {
  // Each result replaces the whole state: a page clears an earlier note, and a failure takes away
  // the page that was on show.
  const [state, setState] = useState<{ page?: PreviewedPage; note?: string }>({});
  useEffect(() => {
    if (!file) return;
    // Belongs to one run of the effect. When the slider goes from 2 to 5, an answer for page 2
    // that comes late is ignored and can't cover page 5.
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
