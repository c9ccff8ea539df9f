import { scanPrepActive } from '../../../core/batch/options';
import { batchRangeEmpty, batchRangeValid } from '../../../core/batch/range';
import { type BatchChoices, DEFAULT_SEQUENCE, type SequenceSettings } from '../../../core/batch/sequence';
import { lacksRedaction } from '../../../core/batch/sequenceBatchOptions';
import { continueBates } from '../../../core/decorations/bates';
import { isPdfOutput } from '../../../core/document/outputs';
import { isNamedPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { pagesNumbered } from '../../pdf/batch/numberInOrder';
import type { BatchFileStatus } from '../../pdf/batch/runBatch';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { batchDialog } from './batchDialog';
import { loadFolder, loadOutput } from './batchSettings';
import { chosenFiles, type FileList, keyOf, type ListedFile, NO_FILES, without } from './fileList';
import { countStatuses, type FileWork, NOT_RUN } from './fileWork';

export const batchFiles = defineSlice(NO_FILES);

const NO_CHOICES: BatchChoices = { settings: DEFAULT_SEQUENCE, security: null, signature: null };
export const batchChoices = defineSlice(NO_CHOICES);

export const NOTHING_ASKED = {
  protect: false,
  sign: false,
  /** Words to redact. */
  terms: false,
  masks: false,
};
/** What the sequence that was picked last did, or the run that goes on, and does only once it is given again. */
export const askedAnew = defineSlice(NOTHING_ASKED);

export interface PasswordQuestion {
  name: string;
  isWrong: boolean;
  /** Null passes the file. */
  answer(password: string | null): void;
  /** Passes it, and all protected files that follow in this run. */
  passAll(): void;
  /** Somebody is typing: nothing is passed for now. */
  wait(): void;
}

const NO_RUN = {
  ...NOT_RUN,
  /** What the user has to know before it starts. */
  warnings: null as readonly string[] | null,
  question: null as PasswordQuestion | null,
  /** Of what all files become together. */
  combined: null as BatchFileStatus | null,
  mailNote: '',
};
export const batchRun = defineSlice(NO_RUN);
export const batchWork: FileWork = { files: batchFiles, run: batchRun };

/** For a dialog that opens: all but a few settings begins anew. */
export function beginBatch(app: AppWindow) {
  const { optimize } = app.get(batchDialog);
  const output = optimize ? 'pdf' : loadOutput();
  app.set(batchChoices, { ...NO_CHOICES, settings: { ...DEFAULT_SEQUENCE, optimize, output, folder: loadFolder() } });
}

export function closeBatch(app: AppWindow) {
  app.set(batchDialog, { open: false, optimize: null });
  app.set(batchFiles, NO_FILES);
  app.set(batchChoices, NO_CHOICES);
  app.set(askedAnew, NOTHING_ASKED);
  app.set(batchRun, NO_RUN);
}

/** The files that no result replaces, whether they are worked on this time or not; results of the runs before too. */
export const batchOriginals = derive(
  ({ get }) => [get(batchFiles)],
  ({ files, former }) => [...new Set([...former, ...files.map(({ location }) => location)])],
);

/** Back to the settings, with the files that are left. */
export const reviseBatch = (app: AppWindow) => app.set(batchRun, NO_RUN);

/** Back to the settings without the files that are done, whose pages keep their numbers to themselves. */
export function removeDone(app: AppWindow) {
  const { statuses } = app.get(batchRun);
  const { headerFooter } = app.get(batchChoices).settings;
  if (headerFooter)
    changeSettings(app, { headerFooter: continueBates(headerFooter, pagesNumbered(statuses.values())) });
  const left = without(app.get(batchFiles), key => statuses.get(key)?.state === 'done');
  const results = Array.from(statuses.values(), status => (status.state === 'done' && status.location) || []).flat();
  app.set(batchFiles, { ...left, former: [...app.get(batchOriginals), ...results] });
  reviseBatch(app);
}

/** The files that were passed because nobody gave their password. */
export const lockedFiles = derive(
  ({ get }) => [get(batchRun).statuses],
  statuses => [...statuses].flatMap(([key, status]) => (status.state === 'failed' && status.isLocked ? key : [])),
);

/** Leaves the locked files alone checked, as `removeDone` leaves the list. */
export function keepLocked(app: AppWindow) {
  const locked = app.get(lockedFiles);
  removeDone(app);
  app.set(batchFiles, { checked: new Set(locked) });
}

export const batchCounts = derive(({ get }) => [get(batchRun).statuses, get(batchRun).count], countStatuses);

export const changeSettings = (app: AppWindow, changed: Partial<SequenceSettings>) =>
  app.set(batchChoices, { settings: { ...app.get(batchChoices).settings, ...changed } });

export const toRun = derive(
  ({ get }) => [get(batchFiles).files, get(batchFiles).checked],
  (files, checked) => chosenFiles({ files, checked }),
);

const PDF_STEPS = [
  ...(['applyMarks', 'insertPages', 'headerFooter', 'watermark', 'overlay', 'stamp'] as const),
  ...(['grayscale', 'removeTags', 'sanitize', 'optimize'] as const),
];

/** The operations that will be done. */
export function countSteps({ settings, security, signature }: BatchChoices) {
  const steps = [settings.ocr, scanPrepActive(settings.scanPrep)];
  if (isPdfOutput(settings.output))
    steps.push(settings.redact.on, !!security, !!signature, ...PDF_STEPS.map(step => !!settings[step]));
  return steps.filter(Boolean).length;
}

/** Whether something is to be done to a PDF whose pages all stay. */
export function changesPdfs(choices: BatchChoices) {
  const { output, pdfa, standard, pdfua, colorProfile, combine, web, profileId } = choices.settings;
  const finishes = !!(pdfa || standard || pdfua || colorProfile || combine || web || profileId);
  return output !== 'pdf' || finishes || countSteps(choices) > 0;
}

function changesFiles(choices: BatchChoices, files: readonly ListedFile[], ranges: FileList['ranges']) {
  const isChanged = (file: ListedFile) => !isNamedPdf(file) || !batchRangeEmpty(ranges.get(keyOf(file)));
  return changesPdfs(choices) || files.some(isChanged);
}

const hasTarget = ({ mail, askEach, sameFolder, folder }: SequenceSettings) =>
  mail || askEach || sameFolder || !!folder;

/** Why the run can't start yet; empty when it can. */
export const batchRefusal = derive(
  ({ get }) => [get(toRun), get(batchFiles), get(batchChoices), get(askedAnew)],
  (files, { files: listed, ranges }, choices, asked) => {
    if (listed.length === 0) return t('Ajoutez des fichiers.');
    if (files.length === 0) return t('Cochez les fichiers à traiter.');
    if (!changesFiles(choices, files, ranges)) return t('Choisissez au moins une opération.');
    const { redact, output } = choices.settings;
    const lacks = (words: 'terms' | 'masks') =>
      asked[words] && redact.on && isPdfOutput(output) && !redact[words].trim();
    if (lacks('terms')) return t('Tapez de nouveau les mots à caviarder : ils n’ont pas été gardés.');
    if (lacks('masks')) return t('Tapez de nouveau les masques à caviarder : ils n’ont pas été gardés.');
    if (lacksRedaction(choices.settings)) return t('Indiquez ce qui est à caviarder.');
    const wrong = files.find(file => {
      const range = ranges.get(keyOf(file));
      return range && !batchRangeValid(range);
    });
    if (wrong) return t('« {name} » : pages incompréhensibles.', { name: wrong.name });
    return hasTarget(choices.settings) ? '' : t('Choisissez le dossier de destination.');
  },
);
