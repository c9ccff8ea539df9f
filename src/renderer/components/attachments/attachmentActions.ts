// What the panel does with the attachments of a document.

import { isInFolder, renameAttachment } from '../../../core/attachments/folders';
import type { Attachment } from '../../../core/document/attachment';
import { canOpenAttachment, extensionOf } from '../../../core/document/canOpenAttachment';
import { renameTarget } from '../../../core/links/renameTarget';
import { safeFileName } from '../../../core/pages/splitting/fileNames';
import { compact } from '../../../shared/compact';
import { t } from '../../i18n';
import { loadAttachmentTypes } from '../../state/attachments/attachmentPrefs';
import { attachmentBytes, changeAttachments, loadAttachments } from '../../state/attachments/attachments';
import { documentState } from '../../state/document/document';
import { setNotice, setStatus } from '../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { openAttachedPdf, openInProgram } from '../actions/followLinks';
import { openFiles } from '../files/opening/openDocuments';
import { unlockAttachments } from '../files/passwords/unlockAttachments';
import { fillFolder } from '../files/saving/fillFolder';
import { saveMade } from '../files/saving/writeMade';
import { askConfirm } from '../kit/dialogs/prompts';
import { mayAttach } from './mayAttach';
import { tellOfCover } from './tellOfCover';

/**
 * Goes by the extension of the name alone; the content is not looked at.
 */
export const isPdf = ({ name }: Attachment) => extensionOf(name) === 'pdf';

/** A file may have been given any name, such as that of a path. */
const nameOnDisk = (name: string) => safeFileName(name, 200, t('fichier'));

/**
 * Turns missing bytes into an error that names the file, so callers can go on without a check of
 * their own.
 */
async function bytesOf(app: AppWindow, attachment: Attachment) {
  const bytes = await attachmentBytes(app, attachment);
  if (!bytes) throw new Error(t('« {name} » est illisible.', { name: attachment.name }));
  return bytes;
}

/** An action that needs the contents of attachments: they may be encrypted alone. */
export const withContents = (app: AppWindow, label: string, action: (app: ActionWindow) => Promise<unknown>) =>
  app.run(label, async app => (await unlockAttachments(app)) && action(app));

export const openAttached = (app: AppWindow, attachment: Attachment) =>
  withContents(app, t('ouverture'), async app => {
    const { name } = attachment;
    // A PDF passes whatever the settings say. Other types must be allowed, with the user's own
    // types counted in, and this is settled before any bytes are read.
    if (!isPdf(attachment) && !canOpenAttachment(name, loadAttachmentTypes()))
      return setNotice(
        app,
        t('« {name} » ne s’ouvre pas depuis le PDF : enregistrez-le d’abord (volet Pièces jointes).', { name }),
      );
    const bytes = await bytesOf(app, attachment);
    if (isPdf(attachment)) await openAttachedPdf(app, name, bytes);
    else await openInProgram(app, name, bytes);
  });

export const saveAttached = (app: AppWindow, attachment: Attachment) =>
  withContents(app, t('enregistrement'), async app => {
    const name = nameOnDisk(attachment.name);
    // The extension comes from the name as it will stand on disk; without one, any type is
    // offered.
    const filter = { name: t('Fichier'), extensions: [extensionOf(name) || '*'] };
    const location = await saveMade(app, await bytesOf(app, attachment), name, filter);
    // Without a location nothing is reported.
    if (location) setStatus(app, t('Enregistré : {location}', { location }));
  });

/**
 * Nothing is seen in the folder until all files are there. The damaged ones are named. The folders of a portfolio are
 * kept, as far as they lie within `base`.
 */
export const saveAllAttached = (app: AppWindow, attachments: readonly Attachment[], base = '') =>
  withContents(app, t('enregistrement des fichiers'), async app => {
    const isPortfolio = !!app.get(documentState).extras.portfolio;
    // Takes `base` off the front: for base `Plans`, the folder `Plans/Nord` becomes `/Nord`, and
    // the empty part before the slash is dropped when the names are built. A folder outside `base`
    // keeps its whole path.
    const within = (folder = '') => (isInFolder(folder, base) ? folder.slice(base.length) : folder);
    const step = app.track(t('Enregistrement des pièces jointes'));
    const [readable, damaged] = [[] as Attachment[], [] as string[]];
    // A first pass only finds out what can be read, so that the names are settled before a folder
    // is asked for and a damaged file does not stop the others.
    for (const [index, attachment] of attachments.entries()) {
      step(index, attachments.length);
      if (await attachmentBytes(app, attachment)) readable.push(attachment);
      else damaged.push(attachment.name);
    }
    // Each part is cleaned on its own and then joined, so the slashes between folders survive:
    // `Plans/Nord` and `a.pdf` give `Plans/Nord/a.pdf`. The order must stay that of `readable`,
    // because `add` is called with the same index.
    const names = readable.map(({ folder, name }) =>
      [...within(folder).split('/').filter(Boolean), name].map(nameOnDisk).join('/'),
    );
    const left = damaged.length
      ? t('Illisibles, et donc pas enregistrés : {names}', { names: damaged.join(', ') })
      : '';
    // If nothing can be read, no folder is asked for.
    if (names.length === 0) return setNotice(app, left);
    const folder = await fillFolder(app, {
      title: isPortfolio
        ? t('Dossier où enregistrer les fichiers du porte-documents')
        : t('Dossier où enregistrer les pièces jointes'),
      names,
      async make(add) {
        // The second pass fetches the contents one by one as they are written, and counts its
        // progress from the start again. A file that has become unreadable since the first pass
        // throws here.
        for (const [index, attachment] of readable.entries()) {
          step(index, readable.length);
          await add(index, await bytesOf(app, attachment));
        }
      },
    });
    // No folder was filled, so there is nothing to report.
    if (folder === null) return;
    const { length } = names;
    const saved = isPortfolio
      ? t('{length} fichier(s) du porte-documents enregistré(s) dans {folder}.', { length, folder })
      : t('{length} fichier(s) enregistré(s) dans {folder}.', { length, folder });
    // Damaged files turn the closing message into a notice that gives both the count saved and the
    // names left out.
    if (left) setNotice(app, `${saved} ${left}`);
    else setStatus(app, saved);
  });

/** In the order of the panel, as one new document. */
export const combineAttached = (app: AppWindow, pdfs: readonly Attachment[]) =>
  withContents(app, t('porte-documents'), async app => {
    const files = [];
    // All contents are gathered before anything opens. One unreadable file therefore stops the
    // whole, unlike saving all, which leaves it out and goes on.
    for (const attachment of pdfs) files.push({ name: attachment.name, bytes: await bytesOf(app, attachment) });
    await openFiles(app, files);
    setStatus(app, t('{length} PDF du porte-documents réunis en un document.', { length: files.length }));
  });

/** One step of undo, unless the entry has gone meanwhile. */
const changeEntry = async (app: AppWindow, id: string, change: (attachment: Attachment) => Attachment | undefined) =>
  mayAttach(app) &&
  changeAttachments(app, list =>
    list.flatMap(attachment => (attachment.id === id ? (change(attachment) ?? []) : attachment)),
  );

export async function removeAttached(app: AppWindow, attachment: Attachment) {
  // Answering undefined makes `changeEntry` leave the entry out of the new list.
  await changeEntry(app, attachment.id, () => undefined);
  await tellOfCover(app, [attachment]);
}

export async function describeAttached(app: AppWindow, { id, description = '' }: Attachment, typed: string) {
  const text = typed.trim();
  // A missing description counts as empty, so confirming an empty field on such an entry makes no
  // step of undo. Clearing an existing one writes undefined rather than an empty string.
  if (text !== description) await changeEntry(app, id, file => compact({ ...file, description: text || undefined }));
}

/** Asks before the file would open in another program, or in none. */
export async function renameAttached(app: AppWindow, attachment: Attachment, typed: string) {
  const name = typed.trim();
  // An empty or unchanged name ends it quietly, before anything is loaded or asked.
  if (!name || name === attachment.name || !mayAttach(app)) return;
  const list = await loadAttachments(app);
  // Serves only to find out whether the name can be given. The list that is written is made later
  // from the one that `changeAttachments` passes in, since the question below may take a while.
  const renamed = renameAttachment(list, attachment.id, name);
  if ('error' in renamed) return setNotice(app, renamed.error);
  // From `plan.pdf` to `plan2.pdf` nothing is asked; from `plan.pdf` to `plan.dwg` the user must
  // agree.
  const keepsType = extensionOf(name) === extensionOf(attachment.name);
  const agrees =
    keepsType ||
    (await askConfirm({
      title: t('Changer l’extension'),
      message: t(
        'Changer l’extension de « {name} » ? Le fichier risque de ne plus s’ouvrir avec la bonne application.',
        { name: attachment.name },
      ),
      confirm: t('Changer l’extension'),
    }));
  if (!agrees) return;
  // Names may repeat, so a target without an id is taken to mean the first file of that name. With
  // two files `a.pdf`, renaming the second leaves such targets alone and changes only those that
  // carry its id. This has to use the list from before the change, where the old name still
  // stands.
  const first = list.find(file => file.name === attachment.name);
  const isLedTo = (id: unknown) => (id ?? first?.id) === attachment.id;
  // The entry and the targets that lead to it are changed in the same call, so that links do not
  // keep the old name.
  await changeAttachments(
    app,
    list => list.map(file => (file.id === attachment.id ? { ...file, name } : file)),
    document => renameTarget(document, 'attachment', attachment.name, name, undefined, isLedTo),
  );
  await tellOfCover(app, [attachment]);
}
