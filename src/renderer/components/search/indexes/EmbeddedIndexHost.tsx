/*
 * Shows whether the open document has an index of its own, and lets the user make, update or
 * remove it. On mounting it has the document's sources looked through for indexes that were not
 * taken over, and says that it is reading until the answer is in the shared state. Making an index
 * reports its progress page by page and can be stopped, also by closing the dialog. The finished
 * index arrives through the document's extras, from which the dialog draws itself again.
 */
import { useEffect, useRef, useState } from 'react';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { documentState } from '../../../state/document/document';
import { embeddedIndexState } from '../../../state/search/textIndexes';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { shownDate } from '../../kit/shownDate';
import { createEmbeddedIndex, lookForOthers, removeEmbeddedIndex } from './embeddedIndex';

/**
 * The keys are the values of others once the look is over. Null is not among them: it is shown as
 * reading.
 */
const OTHERS = {
  none: t('Ce document n’a pas d’index incorporé.'),
  stale: t(
    'L’index incorporé de ce document est périmé (le fichier a été modifié depuis par un autre logiciel) : il sera retiré à l’enregistrement. Créez-en un nouveau au besoin.',
  ),
  other: t(
    'Ce document a un index incorporé créé par un autre logiciel : Ostrel PDF ne le reprend pas ; il est retiré à l’enregistrement, ou par Nettoyer le document (« Index de recherche incorporé »). Créez au besoin l’index d’Ostrel PDF à la place.',
  ),
};

export default function EmbeddedIndexHost() {
  const app = useAppWindow();
  const { others } = useSlice(embeddedIndexState);
  const { pages, extras } = useSlice(documentState);
  const [progress, setProgress] = useState<{ done: number; total: number } | null>(null);
  const [error, setError] = useState('');
  const running = useRef<AbortController | null>(null);
  // An effect may return nothing but a cleanup function, so void drops the promise.
  useEffect(() => void lookForOthers(app), [app]);
  useEffect(() => () => running.current?.abort(), []);

  const close = () => app.set(embeddedIndexState, { isShown: false });
  const own = extras.embeddedIndex;
  // Compares the joined ids, order included: an index of pages 1,2 differs from a document whose
  // pages are now 2,1 or just 2. Without an index of its own the value is falsy and no hint
  // appears.
  const hasChanged = own && String(own.pageIds) !== String(pages.map(({ id }) => id));

  // Serves both labels of the answer button, since an update makes the whole index anew.
  async function create() {
    const current = new AbortController();
    running.current = current;
    setError('');
    setProgress({ done: 0, total: pages.length });
    try {
      await createEmbeddedIndex(app, (done, total) => setProgress({ done, total }), current.signal);
    } catch (error) {
      // After a stop there is nothing to tell: the user asked for it.
      if (!current.signal.aborted) setError(describeLoadError(error));
    } finally {
      setProgress(null);
    }
  }

  function sanitize() {
    close();
    app.command('sanitize');
  }

  // A stale index gets no button here, as its text says that saving removes it; one of another
  // program can be cleaned away at once.
  const actions = progress ? (
    <>
      <p role="status">{t('Indexation : page {done} sur {total}…', progress)}</p>
      <Button onClick={() => running.current?.abort()}>{t('Arrêter')}</Button>
    </>
  ) : (
    <>
      {own && <Button onClick={() => removeEmbeddedIndex(app)}>{t('Supprimer')}</Button>}
      {!own && others === 'other' && <Button onClick={sanitize}>{t('Nettoyer le document…')}</Button>}
    </>
  );

  // The answer button waits for the look to end: with no own index and others still null it is
  // disabled. It is disabled during a run too, so two runs can't share the one ref.
  return (
    <Dialog
      title={t('Index incorporé')}
      answer={{ label: own ? t('Mettre à jour') : t('Créer'), give: create, disabled: !!progress || !(own || others) }}
      closeLabel={t('Fermer')}
      aside={actions}
      onClose={close}
    >
      <p className="hint">
        {t(
          'L’index incorporé range dans le PDF le texte de ses pages, ses commentaires, signets, pièces jointes, signatures, champs et propriétés : la recherche dans des PDF et l’indexation d’un dossier le lisent sans relire les pages.',
        )}
      </p>
      {own ? (
        <p>
          {t('Index du {date} : {pages} page(s) indexée(s).', {
            date: shownDate(own.created, 'medium') ?? '',
            pages: own.pageIds.length,
          })}
        </p>
      ) : (
        <p>{others ? OTHERS[others] : t('Lecture…')}</p>
      )}
      {hasChanged && <p className="hint">{t('Les pages du document ont changé depuis : mettez l’index à jour.')}</p>}
      <p className="hint">{t('L’index est écrit dans le PDF à l’enregistrement (pas en PDF/A).')}</p>
      <Trouble>{error}</Trouble>
    </Dialog>
  );
}
