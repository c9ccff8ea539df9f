/*
 * Draws the start screen: a greeting, tiles to create or open a document, then recent documents
 * and recent folders. The documents come from the recents slice and appear as rows or cards
 * according to the recentView slice; the folders are worked out from the same list and the pinned
 * paths. Each card fetches its own thumbnail, so the list does not wait for the images.
 */
import './Home.css';
import { useEffect, useState } from 'react';
import { fileName, folderOf } from '../../../shared/fileName';
import { recentFolders } from '../../../shared/recentFolders';
import type { RecentEntry } from '../../../shared/recentList';
import { tooltip } from '../../commands';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { setNextOpenFolder } from '../../platform/saveFolder';
import { changeRecent, loadPinnedFolders, recents, recentView, togglePinFolder } from '../../state/files/recents';
import { pruneThumbnails, recentThumbnail } from '../../state/files/recentThumbnails';
import { backstage } from '../../state/frame/frame';
import { useAppWindow, useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { Button, IconButton } from '../kit/controls/Button';
import { shownDate } from '../kit/shownDate';
import { forgetRecent, openRecent } from './recentFiles';

/**
 * Compared with the local hour, 0 to 23: 17:59 still gives "Bonjour", 18:00 gives "Bonsoir", and
 * midnight starts over. The hour is read while rendering, so a page left open keeps its greeting
 * until it is redrawn.
 */
const EVENING_HOUR = 18;

/** Where work starts: in a tab without a document, and in the File view. */
export function Home() {
  const app = useAppWindow();
  const { list } = useSlice(recents);
  const { view } = useSlice(recentView);
  // Runs at mount and again whenever the list is replaced, so that pruning works from the current
  // entries.
  useEffect(() => pruneThumbnails(list), [list]);

  const tile = (id: 'new' | 'open', label: string) => (
    <Button icon={id} title={tooltip(id)} onClick={() => app.command(id)}>
      {label}
    </Button>
  );
  // The pressed state is derived from the slice and not kept in the button, so choosing one view
  // releases the other.
  const choice = (id: typeof view, icon: 'bulletList' | 'grid', label: string) => (
    <IconButton
      icon={icon}
      label={label}
      aria-pressed={view === id}
      onClick={() => app.set(recentView, { view: id })}
    />
  );
  return (
    <div className="home">
      <h1>{new Date().getHours() < EVENING_HOUR ? t('Bonjour') : t('Bonsoir')}</h1>
      <div className="home-tiles">
        {tile('new', t('Nouveau document'))}
        {tile('open', t('Ouvrir…'))}
      </div>
      <p className="hint">
        {t('Vous pouvez aussi glisser des fichiers PDF dans cette fenêtre : chacun s’ouvre dans son onglet.')}
      </p>
      <header>
        <h2>{t('Récents')}</h2>
        <fieldset aria-label={t('Affichage des récents')}>
          {choice('list', 'bulletList', t('Liste'))}
          {choice('thumbnails', 'grid', t('Miniatures (aperçu de la première page)'))}
        </fieldset>
      </header>
      {list.length === 0 && <p className="hint">{t('Les documents ouverts ou enregistrés apparaîtront ici.')}</p>}
      <ul className={view === 'list' ? 'recent-rows' : 'recent-cards'} hidden={list.length === 0}>
        {list.map(entry => (
          <RecentDocument key={entry.location} entry={entry} asCard={view === 'thumbnails'} />
        ))}
      </ul>
      <RecentFolders list={list} />
    </div>
  );
}

/**
 * Shared by files and folders. The icon tells what a click will do, not how things are: a pinned
 * entry gets the unpin icon.
 */
const Pin = ({ pinned, onClick }: { pinned?: boolean; onClick(): void }) => (
  <IconButton
    icon={pinned ? 'unpin' : 'pin'}
    label={pinned ? t('Désépingler') : t('Épingler en tête de liste')}
    className={classes('recent-pin', pinned && 'pinned')}
    onClick={onClick}
  />
);

/**
 * A card leaves out the folder, and its tooltip gives the date below the full path; a row prints
 * the folder and needs only the path there.
 */
function RecentDocument({ entry, asCard }: { entry: RecentEntry; asCard: boolean }) {
  const app = useAppWindow();
  const { name, location, pinned } = entry;
  const date = shownDate(entry.date, 'medium') ?? '';
  return (
    <li>
      <Button kind="plain" title={asCard ? `${location}\n${date}` : location} onClick={() => openRecent(app, entry)}>
        {asCard ? <Preview entry={entry} /> : <Icon name="pdfFile" />}
        <span className="recent-name">{name}</span>
        {!asCard && <span className="hint recent-folder">{folderOf(location)}</span>}
        <span className="hint recent-date">{date}</span>
      </Button>
      <Pin pinned={pinned} onClick={() => changeRecent(app, { kind: 'pin', location })} />
      <IconButton icon="dismiss" label={t('Retirer de la liste')} onClick={() => forgetRecent(app, entry)} />
    </li>
  );
}

/**
 * The PDF icon holds the place until the image is made, and stays if the result is null.
 */
function Preview({ entry: { location, date } }: { entry: RecentEntry }) {
  const { platform } = useAppWindow();
  const [image, setImage] = useState<string | null>(null);
  useEffect(() => {
    // The cleanup sets this to false when the card goes away or its path or date changes. A
    // thumbnail that ends late is then dropped instead of replacing the newer one.
    let wanted = true;
    // Handed over as a function, so the file is read only if recentThumbnail calls it.
    const read = async (path: string) => (await platform.readFile(path)).bytes;
    void recentThumbnail({ location, date }, read).then(made => wanted && setImage(made));
    return () => {
      wanted = false;
    };
  }, [platform, location, date]);
  return (
    <span className="recent-preview">
      {image ? <img src={image} alt="" draggable={false} /> : <Icon name="pdfFile" />}
    </span>
  );
}

/**
 * The pinned paths are held here and not in a slice: togglePinFolder gives back the new paths, and
 * storing them redraws the section. It disappears when there is no folder at all.
 */
function RecentFolders({ list }: { list: readonly RecentEntry[] }) {
  const app = useAppWindow();
  // The function itself is passed, so React loads the pins once at mount and not at each render.
  const [pinnedPaths, setPinnedPaths] = useState(loadPinnedFolders);
  const folders = recentFolders(list, pinnedPaths);
  if (folders.length === 0) return null;

  // The folder is noted before the open command runs, so that the command can start from it. The
  // File view is closed in between.
  function openIn(folder: string) {
    setNextOpenFolder(folder);
    app.set(backstage, { shown: null });
    app.command('open');
  }
  return (
    <>
      <header>
        <h2>{t('Dossiers récents')}</h2>
      </header>
      <ul className="recent-rows">
        {folders.map(({ path, pinned }) => (
          <li key={path}>
            <Button
              kind="plain"
              icon="folder"
              title={`${t('Ouvrir un fichier de ce dossier')}\n${path}`}
              onClick={() => openIn(path)}
            >
              <span className="recent-name">{fileName(path)}</span>
              <span className="hint recent-folder">{path}</span>
            </Button>
            <Pin pinned={pinned} onClick={() => setPinnedPaths(togglePinFolder(path))} />
          </li>
        ))}
      </ul>
    </>
  );
}
