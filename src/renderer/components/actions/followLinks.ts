// Where links and bookmarks lead: into the document, to other files, to the web.
import { flushSync } from 'react-dom';
import type { PlatformFile } from '../../../bridge/documents';
import { isLinkableFile, isSafeFilePath } from '../../../core/document/addresses';
import { type Bookmark, viewedPart, viewPoint } from '../../../core/document/bookmarks';
import { canOpenAttachment } from '../../../core/document/canOpenAttachment';
import { isLinkCommand, type LinkTarget, type View } from '../../../core/document/linkTarget';
import { resolveLinkPath } from '../../../core/links/linkPaths';
import type { PlacedDestination } from '../../../core/links/namedDestinations';
import type { NewLink } from '../../../core/links/newLink';
import { fileName, folderOf, isNamedPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { loadAttachmentTypes } from '../../state/attachments/attachmentPrefs';
import { attachmentBytes, loadAttachments } from '../../state/attachments/attachments';
import { documentState, documentTitle } from '../../state/document/document';
import { loadDestinations } from '../../state/document/sourceLists';
import { setNotice, setStatus } from '../../state/frame/status';
import { loadLinkFileMode } from '../../state/links';
import { viewer } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { openDocuments } from '../files/opening/openDocuments';
import { unlockAttachments } from '../files/passwords/unlockAttachments';
import { COMMANDS_OF_LINKS } from './commandsOfLinks';
import { followTarget, type LinkOpeners } from './followTarget';
import { mayReach } from './mayReach';
import { openInPlace } from './openInPlace';
import { mayOpen, openUrl } from './openUrl';

/** `page` counts from 1, and wins over `dest`. Without `window` the user's setting says where a PDF opens. */
export async function openLinkedFile(
  app: AppWindow,
  path: string,
  page?: number,
  dest?: string,
  window?: 'same' | 'new',
) {
  if (!isLinkableFile(path)) return setNotice(app, t('Ce lien vise un programme ou un script : il n’est pas suivi.'));
  const own = app.get(documentState).file?.location;
  const location = resolveLinkPath(own && folderOf(own), path);
  if (!own && !/^([a-z]:|[\\/])/i.test(location))
    return setNotice(app, t('Enregistrez d’abord le document : le lien est relatif à son dossier.'));
  if (!isSafeFilePath(location)) return openInItsProgram(app, location);
  if (!(await mayReach(app, location))) return;

  const read = await app.platform.readFile(location).catch(() => undefined);
  if (!read) return setNotice(app, t('Fichier introuvable : {location}', { location }));
  const startPage = page ?? (dest ? await pageOfDestination(read, dest) : undefined);
  const file = { ...read, ...(startPage && { startPage }) };
  if (window ? window === 'same' : loadLinkFileMode() === 'here') await openInPlace(app, file);
  else await openDocuments(app, [[file]]);
  if (startPage === 0)
    setStatus(
      app,
      t('Destination « {dest} » introuvable dans {name} : ouvert à la première page.', {
        dest: dest ?? '',
        name: read.name,
      }),
    );
}

/** 0 when the file has none of that name; nothing when it can't be read yet, as without its password. */
async function pageOfDestination({ bytes }: PlatformFile, name: string) {
  try {
    const [{ openPdf }, { readNamedDests }] = await Promise.all([
      import('../../../core/pdf/openPdf'),
      import('../../../core/links/destinations'),
    ]);
    return (readNamedDests(await openPdf(bytes)).find(dest => dest.name === name)?.pageIndex ?? -1) + 1;
  } catch {
    return undefined;
  }
}

const sayTypeIsRefused = (app: AppWindow, name: string) =>
  setNotice(app, t('« {name} » : ce type de fichier ne s’ouvre pas depuis un lien.', { name }));

/** A copy, of a type that may. */
export const openInProgram = (app: AppWindow, name: string, bytes: Uint8Array) =>
  app.platform.openAttachment(name, bytes, loadAttachmentTypes()).then(
    () =>
      setStatus(
        app,
        t('« {name} » ouvert dans son application (copie temporaire : enregistrez-la pour la garder).', { name }),
      ),
    error => setNotice(app, describeLoadError(error)),
  );

/** Opens an attached PDF. It has no file of its own, and what is changed in it stays out of this document. */
export const openAttachedPdf = (app: AppWindow, name: string, bytes: Uint8Array) =>
  openDocuments(app, [[{ name, bytes, attachedTo: app.get(documentTitle) }]]);

const mayHandOver = (name: string, ...where: string[]) =>
  mayOpen(
    t('Ouvrir le document lié'),
    t('Ce lien ouvre le document « {name} » dans son application.', { name }),
    ...where,
    t('L’ouvrir ?'),
  );

async function openInItsProgram(app: AppWindow, location: string) {
  const name = fileName(location);
  const types = loadAttachmentTypes();
  if (!canOpenAttachment(name, types)) return sayTypeIsRefused(app, name);
  if (!(await mayReach(app, location)) || !(await mayHandOver(name, location))) return;
  await app.platform.openLinkedFile(location, types).then(
    () => setStatus(app, t('« {name} » ouvert dans son application.', { name })),
    error => setNotice(app, describeLoadError(error)),
  );
}

/** Several may have one name: `id` says which one is meant. */
export const openAttachment = (app: AppWindow, wanted: string, id?: string) =>
  app.run(t('ouverture'), async app => {
    const all = await loadAttachments(app);
    const found =
      all.find(file => file.id === id) ??
      all.find(({ name }) => name === wanted) ??
      all.find(({ name }) => name.toLowerCase() === wanted.toLowerCase());
    if (!found) return setNotice(app, t('Pièce jointe « {name} » introuvable dans ce document.', { name: wanted }));
    const { name } = found;
    if (!isNamedPdf(found) && !canOpenAttachment(name, loadAttachmentTypes())) return sayTypeIsRefused(app, name);
    if (!(await unlockAttachments(app))) return;
    const bytes = await attachmentBytes(app, found);
    if (!bytes) return setNotice(app, t('« {name} » est illisible.', { name }));
    if (isNamedPdf(found)) return openAttachedPdf(app, name, bytes);
    if (await mayHandOver(name)) await openInProgram(app, name, bytes);
  });

export const linkCommand = (app: AppWindow, name: string) =>
  isLinkCommand(name)
    ? app.command(COMMANDS_OF_LINKS[name])
    : setStatus(app, t('Commande « {name} » de ce lien non prise en charge.', { name }));

/** False when the page has left the document. */
function showPlace(app: AppWindow, { pageId, view }: { pageId: string | null; view?: View }) {
  const index = app.get(documentState).pages.findIndex(({ id }) => id === pageId);
  if (index < 0) return false;
  // Page by page, the page must be there before the view can zoom to a part of it.
  flushSync(() => viewer(app)?.showPage(index, viewPoint(view)));
  const part = viewedPart(view);
  if (part) viewer(app)?.zoomToRect(index, part);
  return true;
}

async function destinationNamed(app: AppWindow, name: string) {
  const all = await loadDestinations(app);
  // The links of a file go on using the name that it has there.
  return all.find(place => place.name === name) ?? all.find(place => place.readAs === name);
}

export function goToDestination(app: AppWindow, destination: PlacedDestination) {
  if (!showPlace(app, destination)) setStatus(app, t('La page de cette destination ne fait plus partie du document.'));
}

async function goToDestinationNamed(app: AppWindow, name: string) {
  const destination = await destinationNamed(app, name);
  if (destination) goToDestination(app, destination);
  else setStatus(app, t('Destination « {name} » introuvable dans ce document.', { name }));
}

const openers = (app: AppWindow): LinkOpeners => ({
  onOpenUrl: url => openUrl(app, url),
  onOpenFile: (...file) => openLinkedFile(app, ...file),
  onOpenAttachment: (name, id) => openAttachment(app, name, id),
  onLinkCommand: name => linkCommand(app, name),
  onGoToDestination: name => goToDestinationNamed(app, name),
  onFormAction: async action => (await import('./runButton')).runButtonAction(app, action),
});

export const followLinkTarget = (app: AppWindow, target: LinkTarget, link: Pick<NewLink, 'window'> = {}) =>
  followTarget(app, target, link, openers(app));

const CHAIN_STEP_MS = 150;

/** What is chained after a target that was followed just now. It runs to its end, wherever the view has gone. */
export function followChain(app: AppWindow, then: readonly LinkTarget[] = [], link?: Pick<NewLink, 'window'>) {
  for (const [rank, target] of then.entries())
    setTimeout(() => followLinkTarget(app, target, link), (rank + 1) * CHAIN_STEP_MS);
}

export async function goToBookmark(app: AppWindow, bookmark: Bookmark) {
  const { url, file, attachment, action, pageId, then } = bookmark;
  followChain(app, then);

  if (url) return openUrl(app, url);
  if (file) return openLinkedFile(app, file.path, file.page);
  if (attachment) return void (await openAttachment(app, attachment));
  if (action && action.kind !== 'dest') return followLinkTarget(app, action);
  // Two joined files may use one name: a bookmark leads to its own page before it goes by that.
  if (action && !pageId && (await destinationNamed(app, action.name))) return goToDestinationNamed(app, action.name);
  if (!pageId) setStatus(app, t('Ce signet ne mène à aucune page.'));
  else if (!showPlace(app, bookmark)) setStatus(app, t('La page de ce signet ne fait plus partie du document.'));
}
