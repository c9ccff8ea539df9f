/*
 * Lets the user choose a PDF and the place where its pages go into each file of a batch. The
 * picked file is opened straight away to count its pages and to refuse one that is protected or
 * unreadable. What comes from the file and where it goes are separate states, so choosing another
 * PDF keeps the place. « Appliquer » joins the two for the parent, and « Retirer » gives it null.
 */
import { useState } from 'react';
import type { BatchInsert } from '../../../../core/batch/insertPages';
import { t } from '../../../i18n';
import { isPasswordError } from '../../../pdf/opening/describeLoadError';
import { pickImageFile } from '../../../pdf/pictures/imageFiles';
import { useAppWindow } from '../../../window/hooks';
import { takesSaved } from '../../files/incoming/takesSaved';
import { Button } from '../../kit/controls/Button';
import { RadioGroup, Row, Trouble } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { Dialog } from '../../kit/dialogs/Dialog';
import { useAttempt } from '../../kit/dialogs/useAttempt';

interface InsertPagesDialogProps {
  value: BatchInsert | null;
  /** Null when no pages are to be inserted. */
  onApply(insert: BatchInsert | null): void;
  onClose(): void;
}

/**
 * The half of BatchInsert that can be set before any PDF is chosen.
 */
type Place = Pick<BatchInsert, 'position' | 'after'>;

/** A PDF whose pages come into every file. */
export function InsertPagesDialog({ value, onApply, onClose }: InsertPagesDialogProps) {
  const app = useAppWindow();
  const [chosen, setChosen] = useState<Omit<BatchInsert, keyof Place> | null>(value);
  // `after` is kept whatever the position, so going from « Après la page » to the end and back
  // finds the number again. Typing a number selects that option too.
  const [{ position, after }, setPlace] = useState<Place>(value ?? { position: 'end', after: 1 });
  const [isReading, setReading] = useState(false);
  const { trouble, attempt } = useAttempt();
  // Works from the latest state and not from that of the render, so two changes in one event add
  // up.
  const change = (changed: Partial<Place>) => setPlace(place => ({ ...place, ...changed }));

  const choose = () =>
    attempt(async () => {
      const file = await pickImageFile(app.platform, t('PDF dont les pages sont à insérer'), ['pdf']);
      // With no file picked, or with a no from `takesSaved`, the earlier choice stays as it was.
      if (!file || !(await takesSaved(app, [file]))) return;
      // Set after the picker has answered, so that « Lecture… » stands only for the counting.
      // Meanwhile the button is disabled and the dialog can't be applied.
      setReading(true);
      const { name, bytes } = file;
      // The flag is lowered on failure too, or the dialog would stay at « Lecture… ». A failure
      // also skips `setChosen`: the earlier PDF remains chosen while the error goes on to
      // `attempt`.
      const pageCount = await countPages(bytes).finally(() => setReading(false));
      setChosen({ name, bytes, pageCount });
    });

  function apply(insert: BatchInsert | null) {
    onApply(insert);
    onClose();
  }

  return (
    <Dialog
      title={t('Insérer des pages')}
      size="small"
      onClose={onClose}
      answer={{
        label: t('Appliquer'),
        give: () => chosen && apply({ ...chosen, position, after }),
        refusal: isReading ? t('Lecture…') : !chosen && t('Choisissez un PDF.'),
      }}
      aside={value && <Button onClick={() => apply(null)}>{t('Retirer')}</Button>}
    >
      <p className="hint">
        {t('Les pages de ce PDF (page de garde, annexe, conditions…) sont insérées dans chaque fichier du lot.')}
      </p>
      <Row className="batch-file-choice">
        <Button icon="open" disabled={isReading} onClick={choose}>
          {t('Choisir le PDF…')}
        </Button>
        <span title={chosen?.name} role="status">
          {chosen
            ? t('{name} — {count} page(s)', { name: chosen.name, count: chosen.pageCount })
            : t('Aucun PDF choisi')}
        </span>
      </Row>
      <Trouble>{trouble}</Trouble>
      <RadioGroup<Place['position']>
        label={t('Où insérer les pages')}
        value={position}
        options={[
          { value: 'start', label: t('Au début (avant la première page)') },
          { value: 'end', label: t('À la fin (après la dernière page)') },
          {
            value: 'after',
            label: t('Après la page'),
            beside: (
              <NumberField
                aria-label={t('Numéro de page')}
                min={1}
                value={after}
                onChange={after => change({ position: 'after', after })}
              />
            ),
          },
        ]}
        onChange={position => change({ position })}
      />
      <p className="hint">{t('Un fichier plus court reçoit les pages à la fin.')}</p>
    </Dialog>
  );
}

/** Fails with a sentence for what can't come into other files. */
async function countPages(bytes: Uint8Array): Promise<number> {
  // Loaded when a PDF is to be counted, and not together with the dialog.
  const { openedEncryption, openPdf } = await import('../../../../core/pdf/openPdf');
  const isProtected = t('Ce PDF est protégé : retirez sa protection avant de l’insérer.');
  // A file that asks for a password gets another sentence than one that is no readable PDF. The
  // first error is kept as `cause`.
  const doc = await openPdf(bytes).catch(cause => {
    throw new Error(isPasswordError(cause) ? isProtected : t('Ce fichier n’est pas un PDF lisible.'), { cause });
  });
  // Opening without an error is not enough: a PDF can be encrypted and still open without asking
  // for a password, as when it has only an owner password. It is refused with the same sentence.
  if (openedEncryption(doc)) throw new Error(isProtected);
  return doc.getPageCount();
}
