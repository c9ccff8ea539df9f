import type { CustomStamp } from '../../../core/comments/customStamp';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { holdSharedWorker } from '../../pdf/opening/engine';
import { pickImageFile } from '../../pdf/pictures/imageFiles';
import { type StampFormat, stampExportFile, stampFromFile } from '../../pdf/pictures/stampFiles';
import { unlessAborted } from '../../pdf/workers/unlessAborted';
import { setNotice, setStatus } from '../../state/frame/status';
import { changeStamps, loadStampLibrary } from '../../state/stamps/stampLibrary';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { takesSaved } from '../files/incoming/takesSaved';
import { askConfirm } from '../kit/dialogs/prompts';

/** The extensions that the dialogs offer; a file may be called otherwise than what it is. */
const STAMP_FILE_EXTENSIONS = ['png', 'jpg', 'jpeg', 'pdf'];
const MOST_NAMED = 5;
/** Few offices have more. A folder of documents, chosen by mistake, would leave stamps to delete one by one. */
const MOST_UNASKED = 50;
/** For one file of a folder. A PDF can be made so that its drawing never ends. */
const PATIENCE_MS = 60_000;

/** Null when the user chooses no file. Fails with a sentence for him. */
export async function pickStampFile(app: ActionWindow): Promise<CustomStamp | null> {
  const { platform, signal } = app;
  const file = await pickImageFile(platform, t('Image ou PDF du tampon'), STAMP_FILE_EXTENSIONS);
  if (!file || !(await takesSaved(app, [file]))) return null;
  return unlessAborted(signal, stampFromFile(file.name, file.bytes, signal));
}

/** Makes a stamp of each picture and each PDF of a folder. They are kept together, once the last has been read. */
export const importStampFolder = (app: AppWindow) =>
  app.run(t('import des tampons'), async app => {
    const { platform, signal } = app;
    const folder = await platform.batch.pickFolder(t('Dossier de tampons à importer'));
    if (folder === null) return;
    const files = await platform.batch.listFolder(folder, STAMP_FILE_EXTENSIONS);
    const { length } = files;
    const question = {
      title: t('Dossier de tampons à importer'),
      message: t('Ce dossier contient {length} images et PDF. Faire un tampon de chacun ?', { length }),
      confirm: t('Importer'),
    };
    if ((length > MOST_UNASKED && !(await askConfirm(question))) || !(await takesSaved(app, files))) return;
    const step = app.track((done, length) => t('Import des tampons : {x} / {length}…', { x: done + 1, length }));
    const made: CustomStamp[] = [];
    const failed: string[] = [];
    let releaseWorker = await holdSharedWorker();
    try {
      for (const [index, { name, location }] of files.entries()) {
        step(index, length);
        const inTime = AbortSignal.any([signal, AbortSignal.timeout(PATIENCE_MS)]);
        const work = platform.readFile(location).then(({ bytes }) => stampFromFile(name, bytes, inTime));
        const stamp = await unlessAborted(signal, work).catch(() => undefined);
        signal.throwIfAborted();
        if (stamp) made.push(stamp);
        else failed.push(name);
        if (!inTime.aborted) continue;
        // The worker may still be busy with that file.
        releaseWorker();
        releaseWorker = await holdSharedWorker();
      }
    } finally {
      releaseWorker();
    }

    let added: CustomStamp[] = [];
    await changeStamps(stamps => {
      added = withNewLabels(made, stamps);
      return [...stamps, ...added];
    });
    const skipped = made.length - added.length;
    const parts = [
      t('{length} tampon(s) importé(s)', { length: added.length }),
      skipped && t('{skipped} déjà présent(s), ignoré(s)', { skipped }),
      failed.length && t('{length} illisible(s) : {join}{x}', { length: failed.length, ...someOf(failed) }),
    ];
    const tell = failed.length ? setNotice : setStatus;
    tell(app, `${parts.filter(Boolean).join(t(' ; '))}.`);
  });

function withNewLabels(made: readonly CustomStamp[], stamps: readonly CustomStamp[]) {
  const known = new Set(stamps.map(({ label }) => label.toLowerCase()));
  return made.filter(({ label }) => !known.has(label.toLowerCase()) && known.add(label.toLowerCase()));
}

const someOf = (names: readonly string[]) => ({
  join: names.slice(0, MOST_NAMED).join(', '),
  x: names.length > MOST_NAMED ? '…' : '',
});

/** Writes a file for each stamp into a folder that the user chooses. Nothing there is replaced. */
export const exportStamps = (app: AppWindow, format: StampFormat) =>
  app.run(t('export des tampons'), async app => {
    const { batch } = app.platform;
    const stamps = await loadStampLibrary();
    const folder = stamps.length ? await batch.pickFolder(t('Dossier où exporter vos tampons')) : null;
    if (folder === null) return;
    const step = app.track((done, length) => t('Export des tampons : {x} / {length}…', { x: done + 1, length }));
    const failed: string[] = [];
    let reason = '';
    for (const [index, stamp] of stamps.entries()) {
      step(index, stamps.length);
      try {
        const { name, bytes } = await stampExportFile(stamp, format);
        await batch.writeNewFile(folder, name, bytes);
      } catch (error) {
        failed.push(stamp.label);
        reason ||= describeLoadError(error);
      }
    }

    const done = t('{done} tampon(s) exporté(s) en {x} dans « {folder} »', {
      done: stamps.length - failed.length,
      x: format === 'pdf' ? 'PDF' : t('images'),
      folder,
    });
    if (!failed.length) return setStatus(app, `${done}.`);
    const lost = t(' ; {length} en échec : {join}{x}', { length: failed.length, ...someOf(failed) });
    setNotice(app, `${done}${lost} (${reason}).`);
  });
