import { memo } from 'react';
import { numberedPages } from '../../../core/bates/batesFacts';
import { isNamedPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import type { BatchFileStatus } from '../../pdf/batch/runBatch';
import { NO_FILES } from '../../state/batch/fileList';
import { batesChoices, batesFiles, batesRun, batesWork, targetName } from '../../state/bates/batesDialog';
import { batesFacts } from '../../state/bates/batesFacts';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { type Added, pickListedFolder, takeOpen } from '../files/list/addListed';
import { FileRow, Outcome, OutcomeLine } from '../files/list/FileRow';
import { FileRows, type RowPlace } from '../files/list/FileRows';
import { useAdding } from '../files/list/useAdding';
import { Button } from '../kit/controls/Button';
import { Row } from '../kit/controls/fields';
import { Heading } from '../kit/dialogs/Section';

export const PDF_ONLY = ['pdf'];

async function pickFiles({ platform }: AppWindow): Promise<Added> {
  const picked = await platform.batch.pickFiles(t('Fichiers à numéroter'), [{ name: 'PDF', extensions: PDF_ONLY }]);
  return { files: picked.filter(isNamedPdf) };
}

/** In the order of their numbers. */
export function BatesFiles() {
  const { files } = useSlice(batesFiles);
  const isRunning = useSlice(batesRun, ({ phase }) => phase === 'running');
  const statuses = useSlice(batesRun, ({ statuses }) => statuses);
  const choices = useSlice(batesChoices);
  const { known } = useSlice(batesFacts);
  function troubleOf(location: string) {
    const facts = known.get(location);
    return facts && numberedPages(facts, choices.portfolios).trouble;
  }
  return (
    <div className="bates-files">
      {files.length === 0 ? (
        <div className="file-list file-list-empty">
          <p className="hint">{t('Ajoutez des PDF : fichiers, dossier ou documents ouverts.')}</p>
        </div>
      ) : (
        <FileRows work={batesWork} label={t('Fichiers à numéroter')} isOpen={!isRunning}>
          {row => (
            <BatesRow
              {...row}
              status={statuses.get(row.file.location)}
              portfolio={known.get(row.file.location)?.portfolio}
              isInside={choices.portfolios}
              trouble={troubleOf(row.file.location)}
              target={
                choices.naming === 'bates' ? t('numéros Bates de début et de fin') : targetName(row.file, choices)
              }
            />
          )}
        </FileRows>
      )}
    </div>
  );
}

export function FilesBar() {
  const app = useAppWindow();
  const count = useSlice(batesFiles, ({ files }) => files.length);
  const isOpen = useSlice(batesRun, ({ phase }) => phase !== 'running');
  const add = useAdding(batesWork);
  return (
    <Row className="file-list-bar">
      <Heading icon="pages" count={count}>
        {t('Fichiers')}
      </Heading>
      {isOpen && (
        <>
          <Button autoFocus icon="new" onClick={() => add(pickFiles(app))}>
            {t('Ajouter des fichiers…')}
          </Button>
          <Button
            icon="newFolder"
            onClick={() => add(pickListedFolder(app, t('Dossier à numéroter'), PDF_ONLY, false))}
          >
            {t('Ajouter un dossier…')}
          </Button>
          <Button
            icon="new"
            title={t('Numéroter les documents ouverts dans Ostrel PDF (leur version enregistrée)')}
            onClick={() => add(takeOpen(app, PDF_ONLY))}
          >
            {t('Inclure les documents ouverts')}
          </Button>
          {count > 0 && <Button onClick={() => app.set(batesFiles, NO_FILES)}>{t('Vider la liste')}</Button>}
        </>
      )}
    </Row>
  );
}

interface BatesRowProps extends RowPlace {
  status: BatchFileStatus | undefined;
  /** How many PDFs are in it. */
  portfolio: number | undefined;
  /** The PDFs of a portfolio are numbered, and not the pages around them. */
  isInside: boolean;
  /** Why it can't be numbered. */
  trouble: string | undefined;
  target: string;
}

const BatesRow = memo(({ portfolio: n, isInside, trouble, ...row }: BatesRowProps) => {
  const { file, index, status } = row;
  return (
    <FileRow
      {...row}
      name={
        <>
          <span>
            {index + 1}. {file.name}
          </span>
          {n !== undefined && (
            <span className="hint">
              {isInside
                ? t('(porte-documents : {n} PDF)', { n })
                : t('(porte-documents : {n} PDF non numérotés)', { n })}
            </span>
          )}
        </>
      }
      outcome={
        status ? (
          <Outcome status={status} />
        ) : (
          trouble && (
            <OutcomeLine className="trouble">
              <Icon name="warning" />
              <span>{trouble}</span>
            </OutcomeLine>
          )
        )
      }
    />
  );
});
