/*
 * Reads the versions that a PDF holds and acts on them: opens one, compares it, or adds it to the
 * file again as the newest. `showVersions` keeps the file it has read in `versionsUi`, and the
 * actions work from those same bytes, because the `length` of a version fits only the file it was
 * listed from. `closeVersions` clears that file, so each action takes what it needs before
 * closing.
 */
import type { SavedVersion } from '../../../core/revisions/listRevisions';
import { fileName, withoutPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { DocumentFile } from '../../pdf/opening/source';
import { askVersions } from '../../pdf/versions/askVersions';
import { comparison } from '../../state/comparison/comparison';
import { documentState } from '../../state/document/document';
import { panelState } from '../../state/frame/panels';
import { setStatus } from '../../state/frame/status';
import { hasUnsaved } from '../../state/typing/typing';
import { versionsUi } from '../../state/versions';
import type { AppWindow } from '../../window/appWindow';
import { openDocuments, openHere } from '../files/opening/openDocuments';
import { reasonToRefuse } from '../files/saving/save';
import { ownFile, type Target, writeTo } from '../files/saving/target';
import { askConfirm } from '../kit/dialogs/prompts';

/**
 * Clears the file along with `open`: a `list` that is still running sees by this that its result
 * is no longer wanted.
 */
export const closeVersions = (app: AppWindow) =>
  app.set(versionsUi, { open: null, file: null, list: null, changes: null });

/** Shows the versions of the file as it is now: it may have got some since the document was opened. */
export const showVersions = (app: AppWindow) =>
  app.run(t('lecture des versions'), async app => {
    const { file, sources } = app.get(documentState);
    const [source] = sources;
    if (!source) return;
    const { location } = file ?? {};
    // Without a location, or if reading fails, the bytes that the document was opened from are
    // used instead.
    const stored = location === undefined ? undefined : await app.platform.readFile(location).catch(() => undefined);
    const { name, bytes, password } = source;
    const read: DocumentFile = { ...(stored ?? { name, bytes }), password };
    app.set(versionsUi, { open: 'list', file: read, list: null });
    // Not awaited: the command ends here, and the dialog shows that it is reading until the list
    // arrives.
    void list(app, read);
  });

/** The dialog is there meanwhile, and may be closed. */
async function list(app: AppWindow, file: DocumentFile) {
  // Compared by identity. Closing puts null there and showing again puts a new object, so a late
  // answer cannot land in another listing.
  const isShown = () => app.get(versionsUi).file === file;
  try {
    const found = await askVersions({ file: file.bytes }, 'list', { password: file.password });
    if (isShown()) app.set(versionsUi, { list: found });
  } catch (error) {
    if (!isShown()) return;
    closeVersions(app);
    setStatus(app, describeLoadError(error));
  }
}

/** A version is the first part of the file, which it once was. */
function fileOf(app: AppWindow, { number, length }: SavedVersion): DocumentFile | undefined {
  const { file } = app.get(versionsUi);
  const { sources } = app.get(documentState);
  if (!file) return undefined;
  const name = t('{name} (version {number})', { name: withoutPdf(sources[0]?.name ?? file.name), number });
  // With 5,000 bytes in the file and a `length` of 3,000, the last 2,000 are left out. `slice`
  // copies, so the version does not share memory with the file that was listed.
  return { name: `${name}.pdf`, bytes: file.bytes.slice(0, length), password: file.password };
}

export const openVersion = (app: AppWindow, version: SavedVersion) =>
  app.run(t('ouverture d’une version'), async app => {
    // Cut out before `closeVersions`, which clears the file that it comes from.
    const file = fileOf(app, version);
    if (!file) return;
    closeVersions(app);
    await openDocuments(app, [[{ ...file, unsaved: true }]]);
    setStatus(
      app,
      t('Version {number} ouverte telle qu’elle était : enregistrez-la sous un autre nom pour y revenir.', {
        number: version.number,
      }),
    );
  });

export function compareVersion(app: AppWindow, version: SavedVersion) {
  // Also taken before closing; afterwards `fileOf` would find no file and return undefined.
  const reference = fileOf(app, version);
  closeVersions(app);
  if (!reference) return;
  app.set(comparison, { reference });
  app.set(panelState, { open: 'compare' });
}

/** The file gets the version again, as its newest. */
export const restoreVersion = (app: AppWindow, version: SavedVersion, count: number) =>
  app.run(t('retour à une version'), async app => {
    const { file } = app.get(versionsUi);
    const location = ownFile(app)?.location;
    const refusal = reasonToRefuse(app);
    if (refusal) return setStatus(app, refusal);
    if (!file || location === undefined || !(await agreesToReturn(app, version, count))) return;

    const { number, length } = version;
    const label = t('Retour à la version {number}', { number });
    // A view of the listed bytes, not a copy.
    const next = file.bytes.subarray(0, length);
    let restored: DocumentFile | undefined;
    // Holds while the file is as it was listed; `write` counts again if it has changed since.
    let added = count + 1;
    // Gets the target from `writeTo`, which may differ from the one asked for. At another location
    // the version is written alone, as a whole file, and `restored` stays unset. At the file's own
    // location it is appended, and `restored` becomes what was saved.
    async function write(at: Target): Promise<void> {
      if (!file) return;
      if (at.location !== location) {
        await app.platform.saveTo(at.location, next, at.expected);
        return setStatus(app, t('Enregistré : {location}', { location: at.location }));
      }
      // Others have taken the file away: it comes back with all its versions.
      if (at.expected?.size === null)
        return write({ location, expected: await app.platform.saveTo(location, file.bytes, at.expected) });
      // Others may have saved the file since: their version stays in it.
      const before = at.expected === file.version ? file : await app.platform.readFile(at.location);
      // Listed with 3 versions, the restored one would be number 4. If someone has added one
      // meanwhile, the file holds 4 and it becomes number 5.
      if (before !== file) added = (await askVersions({ file: before.bytes }, 'list', {})).length + 1;
      // Answers with a refusal, which is reported and leaves `restored` unset, or with the update
      // that is then saved after `before`.
      const appended = await askVersions({ file: before.bytes, next }, 'append', { label }, app.signal);
      if ('refusal' in appended)
        return setStatus(
          app,
          appended.refusal === 'encrypted'
            ? t('Retour impossible dans ce fichier chiffré : ouvrez la version et enregistrez-la sous un autre nom.')
            : t('Retour impossible dans ce fichier endommagé : ouvrez la version et enregistrez-la sous un autre nom.'),
        );
      const saved = await app.platform.saveUpdated(location, before.bytes, appended.update, at.expected);
      restored = { ...saved, name: fileName(location), location };
    }
    // `file.version` is that of the file as listed, which is how `write` can tell whether others
    // have saved it since.
    const written = await writeTo(app, { location, expected: file.version }, write, undefined, { adds: true });
    // A refusal and a write to another location end here too, as neither sets `restored`: the list
    // stays open and the status keeps its message.
    if (!written || !restored) return;
    closeVersions(app);
    await openHere(app, [restored]);
    setStatus(
      app,
      t(
        'Le fichier est revenu à la version {number} (ajoutée comme version {next}) : la version d’avant reste dans Versions.',
        {
          number,
          next: added,
        },
      ),
    );
  });

/**
 * Asks before anything is written. With 3 versions, a return to number 1 is announced as version
 * 4; `write` may still correct that number for the final message.
 */
function agreesToReturn(app: AppWindow, { number }: SavedVersion, count: number) {
  const { file, sources } = app.get(documentState);
  const name = file?.name ?? sources[0]?.name ?? '';
  const question = t(
    'Revenir à la version {number} dans le fichier « {name} » ?\n\nElle est ajoutée à la fin du fichier comme version {next} : les versions suivantes y restent, et Versions permet d’y revenir.',
    { number, name, next: count + 1 },
  );
  // The restored file is opened in place of the document, so unsaved changes would go. The
  // question says so only if there are some.
  const isUnsaved = app.get(hasUnsaved);
  const lost = t('Les modifications non enregistrées du document ouvert seront abandonnées.');
  return askConfirm({
    title: t('Revenir à une version'),
    message: isUnsaved ? `${question}\n\n${lost}` : question,
    confirm: t('Revenir'),
    loses: isUnsaved,
  });
}
