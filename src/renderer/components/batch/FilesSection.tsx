import { batchRangeEmpty, batchRangeValid } from '../../../core/batch/range';
import { t } from '../../i18n';
import { batchFiles, batchRun, batchWork } from '../../state/batch/batch';
import { keyOf, withAllChecked, withRange } from '../../state/batch/fileList';
import { useAppWindow, useSlice } from '../../window/hooks';
import { takeOpen } from '../files/list/addListed';
import { useAdding } from '../files/list/useAdding';
import { Button } from '../kit/controls/Button';
import { Checkbox, Row, Trouble } from '../kit/controls/fields';
import { Heading } from '../kit/dialogs/Section';
import { BatchFileRows } from './BatchFileRows';
import { EXTENSIONS, pickFiles, pickFolder, pickPortfolios } from './pickFiles';

export function FilesBar() {
  const app = useAppWindow();
  const { files, checked } = useSlice(batchFiles);
  const phase = useSlice(batchRun, ({ phase }) => phase);
  const add = useAdding(batchWork);
  const count = files.filter(file => checked.has(keyOf(file))).length;
  return (
    <Row className="file-list-bar">
      <Heading icon="pages" count={files.length}>
        {t('Fichiers')}
      </Heading>
      {phase === 'setup' && (
        <>
          <Button autoFocus icon="new" onClick={() => add(pickFiles(app))}>
            {t('Ajouter des fichiers…')}
          </Button>
          <Button icon="newFolder" onClick={() => add(pickFolder(app, false))}>
            {t('Ajouter un dossier…')}
          </Button>
          <Button onClick={() => add(pickFolder(app, true))}>{t('Dossier et sous-dossiers…')}</Button>
          <Button
            title={t('Les PDF joints d’un porte-documents : tous ajoutés et cochés ; décochez ceux à ne pas traiter.')}
            onClick={() => add(pickPortfolios(app))}
          >
            {t('Porte-documents…')}
          </Button>
          <Button
            title={t('Traiter les documents ouverts dans Ostrel PDF (leur version enregistrée)')}
            onClick={() => add(takeOpen(app, EXTENSIONS))}
          >
            {t('Documents ouverts')}
          </Button>
          {files.length > 0 && (
            <>
              <Button onClick={() => app.set(batchFiles, { files: [], selected: undefined })}>
                {t('Vider la liste')}
              </Button>
              <span className="spacer" />
              <Checkbox
                label={t('Tout sélectionner')}
                checked={count === files.length || (count > 0 && 'mixed')}
                onChange={areChecked => app.set(batchFiles, withAllChecked(app.get(batchFiles), areChecked))}
              />
            </>
          )}
        </>
      )}
    </Row>
  );
}

export function FilesSection() {
  const isEmpty = useSlice(batchFiles, ({ files }) => files.length === 0);
  const phase = useSlice(batchRun, ({ phase }) => phase);
  if (isEmpty)
    return (
      <div className="file-list file-list-empty">
        <p className="hint">
          {t(
            'PDF, images (une page par image) et documents Word, Excel, PowerPoint (convertis par Office ou LibreOffice installé). Vous pouvez aussi glisser des fichiers ici.',
          )}
        </p>
      </div>
    );
  return (
    <>
      <BatchFileRows key={phase} />
      {phase === 'setup' && <RangeFields />}
    </>
  );
}

/** Which pages of the selected file are worked on. */
function RangeFields() {
  const app = useAppWindow();
  const { files, ranges, selected } = useSlice(batchFiles);
  const file = files.find(file => keyOf(file) === selected);
  if (!file || !selected) return null;
  const range = ranges.get(selected) ?? { pages: '', except: '' };
  const change = (changed?: Partial<typeof range>) =>
    app.set(batchFiles, withRange(app.get(batchFiles), selected, changed && { ...range, ...changed }));
  return (
    <div
      className="batch-range"
      title={t(
        'Pages traitées de ce fichier : par exemple 3-7, 10- ; les pages au-delà de la fin du fichier sont ignorées.',
      )}
    >
      <Row>
        <span className="batch-range-name">{t('Pages de « {name} » :', { name: file.name })}</span>
        {!batchRangeEmpty(range) && <Button onClick={() => change()}>{t('Toutes les pages')}</Button>}
      </Row>
      <Row>
        <input
          aria-label={t('Pages à traiter')}
          placeholder={t('toutes (ex. 3-7)')}
          value={range.pages}
          onChange={({ target }) => change({ pages: target.value })}
        />
        {t('sauf')}
        <input
          aria-label={t('Pages exclues')}
          placeholder={t('ex. 5, 8-9')}
          value={range.except}
          onChange={({ target }) => change({ except: target.value })}
        />
      </Row>
      {!batchRangeValid(range) && <Trouble>{t('Pages incompréhensibles (exemple : 3-7, 10-).')}</Trouble>}
    </div>
  );
}
