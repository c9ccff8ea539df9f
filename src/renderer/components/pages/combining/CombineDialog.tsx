import './CombineDialog.css';
import { type DragEvent, useMemo, useRef, useState } from 'react';
import { combinedFileName } from '../../../../core/build/combinedFileName';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { useProfiles } from '../../../state/creationProfiles/profiles';
import { documentState } from '../../../state/document/document';
import { setStatus, status } from '../../../state/frame/status';
import { viewPosition } from '../../../state/viewer/viewer';
import type { ActionWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Row, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { askConfirm } from '../../kit/dialogs/prompts';
import { useDialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import type { PageDialogProps } from '../../kit/dialogs/whileOpen';
import { type Added, openElsewhere, pickFiles, pickFolder, takeDropped, withStale } from './addFrom';
import { combine } from './combine';
import type { CombineChoice } from './combineChoice';
import { FilePreview } from './FilePreview';
import { FileRows } from './FileRows';
import { FileTabs } from './FileTabs';
import {
  type FileList,
  firstFolder,
  type ListedFile,
  movedBefore,
  sorted,
  stepped,
  withChange,
  without,
  wrongPages,
} from './fileList';
import { type PlaceChoice, PlaceFields } from './PlaceFields';
import { useAltKey } from './useAltKey';
import { useFileList } from './useFileList';

const MOST_NAMES = 20;

function namesOf(files: readonly ListedFile[]) {
  const names = files.map(({ name }) => name);
  const others = names.splice(MOST_NAMES).length;
  return names.join(', ') + (others ? ` ${t('… et {n} autre(s)', { n: others })}` : '');
}

export default function CombineDialog({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const list = useFileList();
  const { files, selected, isReading, portfolios, change } = list;
  const pageCount = useSlice(documentState, ({ pages }) => pages.length);
  const [choice, setChoice] = useState<PlaceChoice>(() => ({
    place: pageCount ? 'end' : 'new',
    page: app.get(viewPosition).current + 1,
    bookmarks: true,
    keepExtension: false,
    target: 'open',
    folder: '',
    fileName: combinedFileName(''),
  }));
  const profiles = useProfiles();
  const [message, setMessage] = useState('');
  const [zoom, setZoom] = useState<number>();
  /** The user has put the files into an order of his own. */
  const isArranged = useRef(false);
  const frame = useRef<HTMLDivElement>(null);
  const work = useDialogWork(t('assemblage'), onClose);

  const file = files.find(({ key }) => key === selected);
  const beside = firstFolder(files);
  const folder = { open: undefined, beside, folder: choice.folder || undefined }[choice.target];
  const isPlaced = choice.place !== 'new' || choice.target === 'open' || !!folder;
  const damaged = files.filter(file => file.damage);

  function whyNot() {
    if (files.length === 0) return t('Ajoutez des fichiers.');
    if (isReading) return t('Lecture des porte-documents…');
    if (damaged.length) return t('Retirez les fichiers illisibles.');
    const wrong = files.find(wrongPages);
    if (wrong) return t('« {name} » : {error}', { name: wrong.name, error: wrongPages(wrong) ?? '' });
    return !isPlaced && t('Choisissez le dossier de destination.');
  }
  const refusal = whyNot();

  /** Why it stays locked is said in the status bar, which lies behind the dialog: it is repeated here. */
  async function unlock(file: ListedFile) {
    setStatus(app, '');
    setMessage('');
    try {
      if (!(await list.unlock(app, file))) setMessage(app.get(status).message);
    } catch (error) {
      setMessage(describeLoadError(error));
    }
  }

  async function combineFiles(app: ActionWindow, signal: AbortSignal) {
    const items = await list.openAll(app, signal);
    if (!items) return false;
    const { place, page, bookmarks, keepExtension, fileName, profileId } = choice;
    const combined: CombineChoice = { items, place, page, bookmarks, keepExtension };
    if (place === 'new') combined.profileId = profileId;
    if (place === 'new' && folder) combined.destination = { folder, name: combinedFileName(fileName) };
    return combine(app, combined, signal);
  }
  function start() {
    if (refusal) return;
    setMessage('');
    void work.start(combineFiles);
  }
  useAltKey('g', frame, start);

  async function leave() {
    const tookWork = files.length > 1 && (isArranged.current || files.some(({ range }) => range.trim()));
    const question = {
      title: t('Abandonner cette combinaison ?'),
      message: t('L’ordre des fichiers et les pages choisies seront perdus.'),
      confirm: t('Abandonner'),
      cancel: t('Continuer'),
    };
    if (!tookWork || (await askConfirm(question))) onClose();
  }

  async function add(adding: Promise<Added>) {
    const { files, message = '' } = await adding
      .then(added => withStale(app, added))
      .catch((error): Added => ({ files: [], message: describeLoadError(error) }));
    setMessage(message);
    list.add(files);
  }

  const remove = () => change(list => without(list, ({ key }) => key === list.selected));
  /** Who combines hundreds of files has to know which ones his document lacks. */
  function removeDamaged() {
    change(list => without(list, file => !!file.damage));
    setMessage(t('Laissé(s) de côté : {list}.', { list: namesOf(damaged) }));
  }
  function arrange(next: (list: FileList) => FileList) {
    isArranged.current = true;
    change(next);
  }
  const setRange = (key: string, range: string) => change(list => withChange(list, key, { range }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: all that they use stays the same
  const rowActions = useMemo(
    () => ({
      onSelect: (selected: string) => change(list => ({ ...list, selected })),
      onRange: setRange,
      onRemove: remove,
      onMove: (key: string, targetKey?: string) => arrange(list => movedBefore(list, key, targetKey)),
    }),
    [],
  );

  async function pickTarget() {
    const folder = await app.platform.batch.pickFolder(t('Dossier où enregistrer le document combiné'), beside);
    if (folder) setChoice(choice => ({ ...choice, folder, target: 'folder' }));
  }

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
        onClose={leave}
      >
        <WorkFields className="combine-choices" work={work}>
          <Row>
            <Button autoFocus onClick={() => add(pickFiles(app))}>
              {t('Ajouter des fichiers…')}
            </Button>
            <Button onClick={() => add(pickFolder(app, false))}>{t('Ajouter un dossier…')}</Button>
            <Button onClick={() => add(pickFolder(app, true))}>{t('Dossier et sous-dossiers…')}</Button>
            <Button
              title={t('Combiner tout : les documents ouverts dans les autres onglets (leur version enregistrée)')}
              onClick={() => add(openElsewhere(app))}
            >
              {t('Documents ouverts')}
            </Button>
          </Row>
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
          <Row>
            <Button disabled={!file} onClick={() => arrange(list => stepped(list, -1))}>
              {t('Monter')}
            </Button>
            <Button disabled={!file} onClick={() => arrange(list => stepped(list, 1))}>
              {t('Descendre')}
            </Button>
            <Button disabled={!file} onClick={remove}>
              {t('Retirer')}
            </Button>
            <Button disabled={files.length < 2} onClick={() => arrange(list => sorted(list, 1))}>
              {t('Trier A → Z')}
            </Button>
            <Button disabled={files.length < 2} onClick={() => arrange(list => sorted(list, -1))}>
              {t('Trier Z → A')}
            </Button>
          </Row>
          {damaged.length > 0 && (
            <Row>
              <Trouble>
                {t('{n} fichier(s) illisible(s) : {list}. Retirez-les pour combiner les autres.', {
                  n: damaged.length,
                  list: namesOf(damaged),
                })}
              </Trouble>
              <Button onClick={removeDamaged}>{t('Retirer les fichiers illisibles')}</Button>
            </Row>
          )}
          <PlaceFields
            choice={choice}
            pageCount={pageCount}
            firstFolder={beside}
            folder={folder}
            profiles={profiles}
            onChange={change => setChoice(choice => ({ ...choice, ...change }))}
            onPickFolder={pickTarget}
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
