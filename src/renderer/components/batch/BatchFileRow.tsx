/*
 * Draws one file of the batch list, in whichever phase the run is. During setup the row has a
 * checkbox; from then on an outcome and buttons for the files take its place. Ticking writes to
 * the batchFiles slice, while a button that fails leaves its message in the batchRun slice. The
 * name, with any folder and page range, is shown throughout.
 */
import { memo } from 'react';
import { type BatchRange, batchRangeValid, describeBatchRange } from '../../../core/batch/range';
import { isNamedPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import type { BatchFileStatus } from '../../pdf/batch/runBatch';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { batchFiles, batchRun } from '../../state/batch/batch';
import { keyOf, withCheck } from '../../state/batch/fileList';
import type { FileRun } from '../../state/batch/fileWork';
import { useAppWindow } from '../../window/hooks';
import { FileRow, Outcome, OutcomeLine, tabIndexOf } from '../files/list/FileRow';
import type { RowPlace } from '../files/list/FileRows';
import { openResult } from '../files/opening/openResult';
import { IconButton } from '../kit/controls/Button';

interface BatchFileRowProps extends RowPlace {
  phase: FileRun['phase'];
  isChecked: boolean;
  range: BatchRange | undefined;
  /**
   * Undefined while the run has nothing to say of this file. If it is still so at the end, a
   * ticked file reads "non traité" and an unticked one "non coché".
   */
  status: BatchFileStatus | undefined;
  /** Where its result goes, as far as that is known. */
  target: string;
  /** That of the file, when others in the list have the same name. */
  folder: string | undefined;
}

/**
 * With memo a row is redrawn only when one of its props is another value or object, so a tick or a
 * status for one file need not redraw the whole list. The props must therefore be replaced, not
 * changed in place.
 */
export const BatchFileRow = memo(({ phase, isChecked, range, folder, ...row }: BatchFileRowProps) => {
  const app = useAppWindow();
  const { file, isSelected, status } = row;
  const { name, location, inside } = file;
  const pages = range && describeBatchRange(range);
  // The slice is read at the click and not at render: this row may not have been redrawn since
  // other files were ticked, and an older copy would undo those ticks.
  const check = (isChecked: boolean) => app.set(batchFiles, withCheck(app.get(batchFiles), keyOf(file), isChecked));
  return (
    <FileRow
      {...row}
      place={inside === undefined ? undefined : t('{name}, dans le porte-documents {location}', { name, location })}
      before={
        phase === 'setup' && (
          <input
            type="checkbox"
            aria-label={t('Traiter {name}', { name })}
            tabIndex={tabIndexOf(isSelected)}
            checked={isChecked}
            onChange={({ target }) => check(target.checked)}
          />
        )
      }
      name={
        <>
          <span>
            {name}
            {inside !== undefined && ` ${t('(porte-documents)')}`}
          </span>
          {folder && <span className="hint">— {folder}</span>}
          {range && pages && (
            <span className={batchRangeValid(range) ? 'hint' : 'trouble'}>
              — {batchRangeValid(range) ? pages : t('pages incompréhensibles')}
            </span>
          )}
        </>
      }
      outcome={
        status && phase !== 'setup' ? (
          <Outcome status={status} />
        ) : (
          phase === 'finished' && <OutcomeLine>{isChecked ? t('non traité') : t('non coché')}</OutcomeLine>
        )
      }
      after={phase !== 'setup' && <Results {...{ file, phase, status, isSelected }} />}
    />
  );
});

/**
 * The result buttons appear as soon as this file is done, even if others are still running. The
 * source button waits for the end of the whole run, and for a file that isNamedPdf accepts.
 */
function Results({
  file,
  phase,
  status,
  isSelected,
}: Pick<BatchFileRowProps, 'file' | 'phase' | 'status' | 'isSelected'>) {
  const app = useAppWindow();
  // The buttons share the row's tab index, so they enter or leave the tab order with its
  // selection.
  const tabIndex = tabIndexOf(isSelected);
  const location = status?.state === 'done' && status.location;
  // Catches a rejected action and turns it into a message of the run, where it would otherwise be
  // an unhandled rejection that the user does not see.
  const attempt = (action: Promise<unknown>) =>
    action.catch(error => app.set(batchRun, { message: describeLoadError(error) }));
  return (
    <>
      {location && (
        <>
          <IconButton
            icon="open"
            label={t('Ouvrir le fichier produit : {location}', { location })}
            tabIndex={tabIndex}
            onClick={() => attempt(openResult(app, location))}
          />
          <IconButton
            icon="folder"
            label={t('Afficher le dossier')}
            tabIndex={tabIndex}
            onClick={() => attempt(app.platform.showInFolder(location))}
          />
        </>
      )}
      {phase === 'finished' && isNamedPdf(file) && (
        <button
          type="button"
          className="plain"
          title={t('Ouvrir le fichier d’origine dans l’éditeur : {location}', { location: file.location })}
          tabIndex={tabIndex}
          onClick={() => attempt(openResult(app, file.location))}
        >
          {t('Source')}
        </button>
      )}
    </>
  );
}
