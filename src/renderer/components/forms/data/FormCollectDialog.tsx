/*
 * Lets the user put together a list of forms, choose a format and start the export of their
 * answers. Files come in through `pick` or from the previous list, both by way of `add`, which
 * keeps each path once. The list, the selection and the format live in this component until
 * `start` hands them to `onExport`; reading and writing happen elsewhere.
 */
import './FormCollectDialog.css';
import { useState } from 'react';
import { pathKey } from '../../../../shared/pathKey';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { FileReference } from '../../../platform/batch';
import type { Added } from '../../files/list/addListed';
import { Button } from '../../kit/controls/Button';
import { Checkbox, RadioGroup, Row, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { loadPrevious, savePrevious } from './previousForms';

/**
 * What the user settled on. `files` are read in this order, which is that of the list.
 */
export interface CollectChoice {
  files: readonly FileReference[];
  format: 'csv' | 'xml';
  /** The file that is made opens in its program. */
  open: boolean;
}

/**
 * The pickers resolve with the files and, where there is something to say about them, a message.
 */
interface FormCollectDialogProps {
  /** The open document, when it is a PDF file on disk. */
  current?: FileReference | undefined;
  pickFiles(): Promise<Added>;
  pickFolder(withSubfolders: boolean): Promise<Added>;
  onExport(choice: CollectChoice): void;
  onClose(): void;
}

export function FormCollectDialog({ current, pickFiles, pickFolder, onExport, onClose }: FormCollectDialogProps) {
  // The open document stands in the list from the start, and can be taken out like the others.
  const [files, setFiles] = useState<readonly FileReference[]>(current ? [current] : []);
  // Holds locations, not names, as two folders may have files of the same name.
  const [selected, setSelected] = useState<readonly string[]>([]);
  const [format, setFormat] = useState<CollectChoice['format']>('csv');
  const [open, setOpen] = useState(true);
  // The function itself is passed, so the stored list is loaded once, when the dialog opens, and
  // not at each rendering.
  const [previous] = useState(loadPrevious);
  const [trouble, setTrouble] = useState('');

  // Works on the list that React passes in, not on the `files` of this rendering: a picker may
  // take long, and the list may have changed meanwhile.
  const add = (added: readonly FileReference[]) =>
    setFiles(files => {
      // A `Map` keeps the order of insertion, so new files go to the end. With a.pdf listed,
      // adding a.pdf and b.pdf gives a.pdf, b.pdf, and the entry that came first stays.
      const byPath = new Map(files.map(file => [pathKey(file.location), file]));
      for (const file of added) {
        const path = pathKey(file.location);
        if (!byPath.has(path)) byPath.set(path, file);
      }
      return [...byPath.values()];
    });
  // Takes the promise, already under way, so that a picker's refusal and its message end up in the
  // same place. The old message goes first; if picking fails, the list stays as it was.
  async function pick(picked: Promise<Added>) {
    setTrouble('');
    try {
      const { files, message = '' } = await picked;
      add(files);
      setTrouble(message);
    } catch (error) {
      setTrouble(describeLoadError(error));
    }
  }
  // The selection is emptied too, since it could otherwise hold locations that are no longer
  // listed, and keep the button for removing enabled.
  function remove(kept: readonly FileReference[]) {
    setFiles(kept);
    setSelected([]);
  }
  // The list is stored before the export begins, so it can be taken up again even if the export
  // fails or is given up. The dialog's refusal covers the empty list.
  function start() {
    savePrevious(files);
    onExport({ files, format, open });
  }

  const { length } = previous;
  return (
    <Dialog
      title={t('Exporter les données de plusieurs formulaires')}
      size="medium"
      onClose={onClose}
      answer={{
        label: t('Exporter…'),
        give: start,
        refusal: files.length === 0 && t('Ajoutez au moins un formulaire.'),
      }}
    >
      <p className="hint">
        {t(
          'Les valeurs des champs de chaque formulaire rempli forment une ligne du fichier (CSV, pour Excel) ou un élément (XML), avec les noms des champs en en-tête.',
        )}
      </p>
      <Row>
        <Button onClick={() => pick(pickFiles())}>{t('Ajouter des fichiers…')}</Button>
        <Button onClick={() => pick(pickFolder(false))}>{t('Ajouter un dossier…')}</Button>
        <Button onClick={() => pick(pickFolder(true))}>{t('Dossier et sous-dossiers…')}</Button>
        <Button
          disabled={length === 0}
          title={length ? t('{length} fichier(s)', { length }) : t('Aucune liste précédente')}
          onClick={() => add(previous)}
        >
          {t('Reprendre la liste précédente')}
        </Button>
      </Row>
      {files.length === 0 ? (
        <p className="collected-forms hint">{t('Aucun fichier.')}</p>
      ) : (
        <select
          className="collected-forms"
          multiple
          size={10}
          aria-label={t('Formulaires')}
          value={selected}
          onChange={({ target }) => setSelected(Array.from(target.selectedOptions, ({ value }) => value))}
        >
          {files.map(({ name, location }) => (
            <option key={location} value={location} title={location}>
              {name}
            </option>
          ))}
        </select>
      )}
      <Row>
        <Button
          disabled={selected.length === 0}
          onClick={() => remove(files.filter(({ location }) => !selected.includes(location)))}
        >
          {t('Retirer')}
        </Button>
        <Button disabled={files.length === 0} onClick={() => remove([])}>
          {t('Tout retirer')}
        </Button>
        <span>
          {files.length} {t('formulaire(s)')}
        </span>
      </Row>
      <Row className="collected-format">
        {t('Format :')}
        <RadioGroup<CollectChoice['format']>
          label={t('Format :')}
          value={format}
          options={[
            { value: 'csv', label: t('CSV (Excel)') },
            { value: 'xml', label: 'XML' },
          ]}
          onChange={setFormat}
        />
        <Checkbox label={t('Ouvrir le fichier produit')} checked={open} onChange={setOpen} />
      </Row>
      <Trouble>{trouble}</Trouble>
    </Dialog>
  );
}
