import './CombineDialog.css';
import { type DragEvent, useRef, useState } from 'react';
import { t } from '../../../i18n';
import { useProfiles } from '../../../state/creationProfiles/profiles';
import { documentState, documentTitle } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Row, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { WorkFields } from '../../kit/dialogs/useDialogWork';
import type { PageDialogProps } from '../../kit/dialogs/whileOpen';
import { openDocuments, pickFiles, pickFolder, takeDropped } from './addFrom';
import { FilePreview } from './FilePreview';
import { FileRows } from './FileRows';
import { FileTabs } from './FileTabs';
import { namesOf, sorted, stepped } from './fileList';
import { PlaceFields } from './PlaceFields';
import { useAltKey } from './useAltKey';
import { type Combining, useCombining } from './useCombining';

export default function CombineDialog({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const combining = useCombining(onClose);
  const { files, portfolios, place, message, work, refusal, add, start } = combining;
  const pageCount = useSlice(documentState, ({ pages }) => pages.length);
  const documentName = useSlice(documentTitle);
  const profiles = useProfiles();
  const frame = useRef<HTMLDivElement>(null);
  useAltKey('g', frame, start);

  const acceptFiles = (drag: DragEvent) => {
    const accepts = drag.dataTransfer.types.includes('Files') && !work.running;
    if (accepts) drag.preventDefault();
    return accepts;
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: files can also be added with its buttons
    <div
      ref={frame}
      onDragOver={acceptFiles}
      onDrop={drop => acceptFiles(drop) && add(takeDropped(app, [...drop.dataTransfer.files]))}
    >
      <Dialog
        title={t('Combiner des fichiers')}
        size="large"
        className="combine"
        stays={files.length > 0}
        answer={{ label: t('Combiner'), give: start, refusal, title: 'Alt+G' }}
        work={work}
        aside={
          files.length > 0 && (
            <p className="hint" role="status">
              {t('{length} fichier(s)', { length: files.length })}
            </p>
          )
        }
        onClose={combining.leave}
      >
        <WorkFields className="combine-choices" work={work}>
          <AddButtons combining={combining} />
          <Panes combining={combining} />
          <ArrangeButtons combining={combining} />
          <DamagedFiles combining={combining} />
          <PlaceFields
            choice={place.choice}
            pageCount={pageCount}
            documentName={documentName}
            firstFolder={place.beside}
            folder={place.folder}
            profiles={profiles}
            onChange={place.change}
            onPickFolder={place.pickFolder}
          />
        </WorkFields>
        {portfolios.length > 0 && (
          <p role="status">
            {t('Porte-documents : leurs PDF joints sont ajoutés à la place de leur couverture — {list}.', {
              list: portfolios.join(', '),
            })}
          </p>
        )}
        {message && <p role="status">{message}</p>}
      </Dialog>
    </div>
  );
}

interface PartProps {
  combining: Combining;
}

function AddButtons({ combining: { add, files, place } }: PartProps) {
  const app = useAppWindow();
  return (
    <Row>
      <Button autoFocus onClick={() => add(pickFiles(app))}>
        {t('Ajouter des fichiers…')}
      </Button>
      <Button onClick={() => add(pickFolder(app, false))}>{t('Ajouter un dossier…')}</Button>
      <Button onClick={() => add(pickFolder(app, true))}>{t('Dossier et sous-dossiers…')}</Button>
      <Button
        title={t('Combiner tout : les documents ouverts dans les autres onglets (leur version enregistrée)')}
        onClick={() => add(openDocuments(app, { isNew: place.choice.place === 'new', listed: files }))}
      >
        {t('Documents ouverts')}
      </Button>
    </Row>
  );
}

/** The list, and the pages of the file that is selected in it. */
function Panes({ combining: { files, selected, rowActions, setRange, unlock } }: PartProps) {
  const [zoom, setZoom] = useState<number>();
  const file = files.find(({ key }) => key === selected);
  return (
    <div className="combine-panes">
      {files.length > 0 ? (
        <FileRows files={files} selected={selected} actions={rowActions} />
      ) : (
        <div className="combine-list">
          <p className="hint">{t('Ajoutez des fichiers, ou glissez-les ici.')}</p>
        </div>
      )}
      <div className="combine-preview">
        {files.length > 0 && <FileTabs files={files} selected={selected} onSelect={rowActions.onSelect} />}
        {file ? (
          <FilePreview
            key={file.key}
            file={file}
            zoom={zoom}
            onZoom={setZoom}
            onRange={range => setRange(file.key, range)}
            onUnlock={() => unlock(file)}
          />
        ) : (
          <p className="hint">{t('Aperçu')}</p>
        )}
      </div>
    </div>
  );
}

function ArrangeButtons({ combining: { files, selected, arrange, remove } }: PartProps) {
  const isNoneSelected = !files.some(({ key }) => key === selected);
  return (
    <Row>
      <Button disabled={isNoneSelected} onClick={() => arrange(list => stepped(list, -1))}>
        {t('Monter')}
      </Button>
      <Button disabled={isNoneSelected} onClick={() => arrange(list => stepped(list, 1))}>
        {t('Descendre')}
      </Button>
      <Button disabled={isNoneSelected} onClick={remove}>
        {t('Retirer')}
      </Button>
      <Button disabled={files.length < 2} onClick={() => arrange(list => sorted(list, 1))}>
        {t('Trier A → Z')}
      </Button>
      <Button disabled={files.length < 2} onClick={() => arrange(list => sorted(list, -1))}>
        {t('Trier Z → A')}
      </Button>
    </Row>
  );
}

function DamagedFiles({ combining: { files, removeDamaged } }: PartProps) {
  const damaged = files.filter(({ damage }) => damage);
  if (damaged.length === 0) return null;
  return (
    <Row>
      <Trouble>
        {t(
          '{n} {n|fichier illisible|fichiers illisibles} : {list}. {n|Retirez-le|Retirez-les} pour combiner les autres.',
          {
            n: damaged.length,
            list: namesOf(damaged),
          },
        )}
      </Trouble>
      <Button onClick={removeDamaged}>{t('Retirer les fichiers illisibles')}</Button>
    </Row>
  );
}
