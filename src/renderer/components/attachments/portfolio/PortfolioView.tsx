/*
 * Shows one folder of a portfolio with its tools, selection and preview, and passes the user's
 * additions and new layouts on to functions that take the app window. Attachments and layout come
 * in as props; the entered folder, the view, a clicked sort, the ticks and the previewed file are
 * local state laid over them. Each render goes from the known folders to the valid path, then to
 * that folder's contents and their order. The preview takes its neighbours from that same order.
 */
import './PortfolioView.css';
import { useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { fileCounts, folderContents, knownFolders } from '../../../../core/attachments/folders';
import { fallbackFields, type PortfolioLayout, sortByLayout } from '../../../../core/attachments/portfolio';
import { type Attachment, attachmentId, childPath } from '../../../../core/document/attachment';
import { t } from '../../../i18n';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { Button, IconButton } from '../../kit/controls/Button';
import { showPrompt } from '../../kit/dialogs/prompts';
import { attachmentsEditable } from '../mayAttach';
import { useFileDrop } from '../useFileDrop';
import { addDiskFolder, dropInPortfolio, pickForPortfolio } from './addToPortfolio';
import { pathText } from './cellText';
import { FilePreview } from './FilePreview';
import { FolderPath } from './FolderPath';
import { NewFolder } from './NewFolder';
import { PortfolioEntries } from './PortfolioEntries';
import { PortfolioLayoutDialog } from './PortfolioLayoutDialog';
import { setLayout } from './portfolioActions';
import { convertPreview } from './previewContents';
import { SelectionBar } from './SelectionBar';

interface PortfolioViewProps {
  attachments: readonly Attachment[];
  layout: PortfolioLayout;
}

/** The files and folders of a portfolio, one folder at a time. */
export function PortfolioView({ attachments, layout }: PortfolioViewProps) {
  const app = useAppWindow();
  const whole = useRef<HTMLDivElement>(null);
  const editable = useSlice(attachmentsEditable);
  const [entered, setEntered] = useState('');
  // The layout gives just the start: a later change of `layout.view` doesn't reach this state.
  // `hidden` and a missing view both start as `details`.
  const [view, setView] = useState(layout.view === 'tile' ? 'tile' : 'details');
  // `null` until a column is clicked, which leaves the layout's own sort in force.
  const [clicked, setClicked] = useState<PortfolioLayout['sort'][number] | null>(null);
  const [ticked, setTicked] = useState<ReadonlySet<string>>(new Set());
  const [isNaming, setIsNaming] = useState(false);
  // `layout.initial` is an `attachmentId`, made from the file's place, while the state holds the
  // `id` of the entry. They are matched once, at the first render.
  const [previewed, setPreviewed] = useState(() => attachments.find(file => attachmentId(file) === layout.initial)?.id);

  const known = useMemo(() => knownFolders(attachments, layout.folders), [attachments, layout.folders]);
  const counts = useMemo(() => fileCounts(attachments), [attachments]);
  // The folder may have gone with its last file.
  const path = known.includes(entered) ? entered : '';
  // A layout without columns gets some that are derived from the files. The memo keeps the array
  // the same between renders, otherwise `sorted` would be computed anew each time.
  const fields = useMemo(
    () => (layout.fields.length ? layout.fields : fallbackFields(attachments)),
    [layout.fields, attachments],
  );
  // A clicked column replaces all levels of the layout's sort. Without the memo, `[clicked]` would
  // be a new array on each render and would have the files sorted again.
  const sort = useMemo(() => (clicked ? [clicked] : layout.sort), [clicked, layout.sort]);
  const { folders, files } = useMemo(() => folderContents(attachments, known, path), [attachments, known, path]);
  const sorted = useMemo(() => sortByLayout(files, sort, fields), [files, sort, fields]);
  const dropping = useFileDrop(editable, dropped => dropInPortfolio(app, dropped, path));

  // Looked up in the whole portfolio, so the preview stays open while other folders are entered.
  // When its file is removed this becomes `undefined` and the preview goes.
  const shownFile = attachments.find(({ id }) => id === previewed);
  // -1 when the previewed file is not in the shown folder. `sorted[-2]` is then `undefined`, so
  // there is no previous file, but `sorted[0]` would pass for the next one, hence the check of
  // `at` at `onNext`.
  const at = sorted.findIndex(({ id }) => id === previewed);
  // Gives a handler, or `undefined` where there is no neighbour: before the first file and after
  // the last.
  const goTo = (file: Attachment | undefined) => file && (() => setPreviewed(file.id));

  /** The keys go on in the folder. */
  function enter(path: string) {
    // React must have put the new folder's rows into the document before the next line looks for
    // one; a plain `setEntered` would let it find a row of the old folder. When no row matches,
    // nothing is focused.
    flushSync(() => setEntered(path));
    whole.current?.querySelector<HTMLElement>('tbody tr')?.focus();
  }

  async function editLayout() {
    const files = attachments.map(file => ({ id: attachmentId(file), label: pathText(attachmentId(file)) }));
    // The prompt ends with the layout on "OK" and with `null` on closing, which leaves the clicked
    // sort alone too.
    const changed = await showPrompt<PortfolioLayout | null>(done => (
      <PortfolioLayoutDialog layout={layout} files={files} onSave={done} onClose={() => done(null)} />
    ));
    if (!changed) return;
    // A clicked sort goes before `layout.sort`, so it would hide the one just chosen in the
    // dialog.
    setClicked(null);
    setLayout(app, changed);
  }

  // In `onSort`, the first click on a column sorts it ascending, and the next one on the same
  // column flips that. The comparison is with `clicked`, not with the layout's sort, so the first
  // click is ascending even on a column that the layout already sorts by.
  return (
    <div ref={whole} className={classes('portfolio-view', dropping.isOver && 'drop-here')} {...dropping.listeners}>
      <div className="portfolio-bar">
        <Button
          icon="attach"
          title={t('Joindre des fichiers dans ce dossier')}
          disabled={!editable}
          onClick={() => pickForPortfolio(app, path)}
        >
          {t('Joindre…')}
        </Button>
        <Button
          icon="folder"
          title={t('Ajouter un dossier du disque (avec ses sous-dossiers) dans ce dossier')}
          disabled={!editable}
          onClick={() => addDiskFolder(app, path)}
        >
          {t('Dossier…')}
        </Button>
        <IconButton
          icon="newFolder"
          label={t('Créer un dossier ici')}
          disabled={!editable}
          onClick={() => setIsNaming(true)}
        />
        <span className="spacer" />
        <IconButton
          icon="bulletList"
          label={t('Liste')}
          aria-pressed={view === 'details'}
          onClick={() => setView('details')}
        />
        <IconButton
          icon="tiles"
          label={t('Vignettes')}
          aria-pressed={view === 'tile'}
          onClick={() => setView('tile')}
        />
        <IconButton
          icon="properties"
          label={t('Propriétés du porte-documents (colonnes, tri, ouverture)')}
          disabled={!editable}
          onClick={editLayout}
        />
      </div>
      {isNaming && <NewFolder within={path} taken={folders} onClose={() => setIsNaming(false)} />}
      <FolderPath path={path} onEnter={setEntered} />
      <SelectionBar files={attachments} shown={files} folder={path} ticked={ticked} onTick={setTicked} />
      {folders.length + files.length > 0 ? (
        <PortfolioEntries
          // The keys begin at the first entry of each folder.
          key={path}
          isTiled={view === 'tile'}
          folders={folders.map(name => ({
            name,
            path: childPath(path, name),
            count: counts.get(childPath(path, name)) ?? 0,
          }))}
          files={sorted}
          fields={fields}
          sortedBy={sort[0]}
          onSort={key => setClicked({ key, ascending: clicked?.key !== key || !clicked.ascending })}
          ticked={ticked}
          onTick={setTicked}
          onEnter={enter}
          previewed={shownFile?.id}
          onPreview={setPreviewed}
        />
      ) : (
        <p className="hint">{path ? t('Ce dossier est vide.') : t('Aucun fichier dans ce porte-documents.')}</p>
      )}
      {shownFile && (
        <FilePreview
          file={shownFile}
          convert={(file, signal) => convertPreview(app, file, signal)}
          onPrevious={goTo(sorted[at - 1])}
          onNext={at < 0 ? undefined : goTo(sorted[at + 1])}
          onClose={() => setPreviewed(undefined)}
        />
      )}
    </div>
  );
}
