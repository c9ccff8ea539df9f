import { type BatesFacts, numberedPages } from '../../../core/bates/batesFacts';
import { batesFileName } from '../../../core/bates/batesFileName';
import type { BatesReport } from '../../../core/bates/report';
import { withBates } from '../../../core/decorations/bates';
import { outputName } from '../../../core/document/outputs';
import { folderOf } from '../../../shared/fileName';
import { samePath } from '../../../shared/recentFolders';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { type ListedFile, NO_FILES } from '../batch/fileList';
import { type FileWork, NOT_RUN } from '../batch/fileWork';
import type { BatesFile, BatesJob } from './batesJob';

/** Numbers at the bottom right, and nothing else. */
export const STARTING_BATES = withBates(null);

/** What is chosen in the dialog. A choice that another one hides keeps its value. */
export interface BatesChoices extends Omit<BatesJob, 'files' | 'journalFolder'> {
  sameFolder: boolean;
  hasJournal: boolean;
  journalFolder: string;
}

const NO_CHOICES: BatesChoices = {
  settings: STARTING_BATES,
  plan: '',
  goesOn: false,
  sameFolder: true,
  folder: null,
  naming: 'keep',
  prefix: '',
  suffix: ' (Bates)',
  overwrite: false,
  shrink: false,
  portfolios: false,
  hasJournal: false,
  journalFolder: '',
};

export const batesFiles = defineSlice(NO_FILES);
export const batesChoices = defineSlice(NO_CHOICES);

const NO_RUN = { ...NOT_RUN, report: null as BatesReport | null, isReportShown: false };
export const batesRun = defineSlice(NO_RUN);
export const batesWork: FileWork = { files: batesFiles, run: batesRun };

export function forgetBates(app: AppWindow) {
  app.set(batesFiles, NO_FILES);
  app.set(batesChoices, NO_CHOICES);
  app.set(batesRun, NO_RUN);
}

export function jobOf(choices: BatesChoices, files: BatesJob['files']): Omit<BatesJob, 'portfolios'> {
  const { sameFolder, hasJournal, journalFolder, portfolios: _, ...job } = choices;
  return {
    ...job,
    files,
    folder: sameFolder ? null : job.folder,
    journalFolder: hasJournal ? journalFolder : null,
  };
}

/** The files that are known to be some. */
export const portfoliosAmong = (files: readonly BatesFile[], known: ReadonlyMap<string, BatesFacts>) =>
  files.filter(({ location }) => known.get(location)?.portfolio !== undefined);

/** The name that the result is to have; the numbers are those of a first file. */
export function wantedName({ name }: ListedFile, choices: BatesChoices, facts: BatesFacts | undefined) {
  const { naming, settings, prefix, suffix, portfolios } = choices;
  if (naming !== 'bates') return naming === 'affix' ? outputName(name, 'pdf', prefix, suffix) : outputName(name, 'pdf');
  return batesFileName(settings, 0, (facts && numberedPages(facts, portfolios).pages) || 3);
}

/** Each result would be its own original, which is never replaced. */
export const areOwnNames = (files: readonly ListedFile[], choices: BatesChoices) =>
  choices.naming !== 'bates' &&
  wantedName({ name: 'a.pdf', location: '' }, choices, undefined) === 'a.pdf' &&
  (choices.sameFolder ||
    (files.length > 0 && files.every(({ location }) => samePath(folderOf(location), choices.folder ?? ''))));

/** Said of a result before the job. */
export function targetName(file: ListedFile, choices: BatesChoices) {
  const name = wantedName(file, choices, undefined);
  return areOwnNames([file], choices) ? name.replace(/\.pdf$/, ' (2).pdf') : name;
}
