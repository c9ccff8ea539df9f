import { isConversion, isPdfOutput, outputName } from '../../../core/batch/outputs';
import type { SequenceSettings } from '../../../core/batch/sequence';
import { allProfiles } from '../../../core/creationProfiles/builtinProfiles';
import { folderOf, pathIn } from '../../../shared/fileName';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import type { AppWindow } from '../../window/appWindow';
import { loadProfiles } from '../creationProfiles/profiles';
import { batchChoices, toRun } from './batch';
import type { ListedFile } from './fileList';

const MOST_NAMED = 5;

/** What the user has to know before his files are worked on. What can't be found out holds up nothing. */
export async function batchWarnings(app: AppWindow): Promise<string[]> {
  const files = app.get(toRun);
  const { settings } = app.get(batchChoices);
  const areGone = await app.platform.missingFiles(files.map(({ location }) => location)).catch(() => []);
  const missing = files.filter((_, index) => areGone[index]);
  const { replaced, numbered } = await takenNames(app.platform, files, settings);
  const { output, profileId } = settings;
  return [
    isPdfOutput(output) &&
      !!profileId &&
      !allProfiles(await loadProfiles()).some(({ id }) => id === profileId) &&
      t('Le profil de création choisi n’existe plus : les fichiers seront faits sans lui, ni sa protection.'),
    missing.length > 0 &&
      t('{length} fichier(s) introuvable(s) ou illisible(s) : {join} (ils seront signalés en erreur).', {
        length: missing.length,
        join: someNames(missing.map(({ name }) => name)),
      }),
    existing(replaced, t('ils seront remplacés')),
    existing(numbered, t('les nouveaux seront numérotés « (2) »')),
  ].filter(text => text !== false);
}

const someNames = (names: readonly string[]) =>
  names.slice(0, MOST_NAMED).join(', ') + (names.length > MOST_NAMED ? '…' : '');

const existing = (names: readonly string[], x2: string) =>
  names.length > 0 &&
  t('{length} fichier(s) existent déjà dans le dossier ({join}{x}) : {x2}.', {
    ...{ length: names.length, join: someNames(names), x: '', x2 },
  });

/** The names that results would have, and which are there already. */
async function takenNames(platform: Platform, files: readonly ListedFile[], settings: SequenceSettings) {
  const taken = { replaced: [] as string[], numbered: [] as string[] };
  const { output, prefix, suffix, overwrite, mail, askEach, sameFolder, folder } = settings;
  const isOne = isConversion(output) ? settings.combineOther : settings.combine && output !== 'pdfcopy';
  // Beside its file, a result that replaces nothing needs no question.
  if (mail || askEach || isOne || (sameFolder && !overwrite)) return taken;

  const names = new Map<string, Set<string>>();
  for (const file of files) {
    const target = sameFolder ? folderOf(file.location) : folder;
    if (!target) continue;
    const inFolder = names.get(target) ?? new Set();
    names.set(target, inFolder.add(outputName(file.name, output, prefix, suffix)));
  }
  const sources = new Set(files.map(({ location }) => location.toLowerCase()));
  await Promise.all(
    Array.from(names, async ([target, wanted]) => {
      const { existing } = await platform.batch.inspectTargets(target, [...wanted]).catch(() => ({ existing: [] }));
      for (const name of existing) {
        const isSource = sources.has(pathIn(target, name).toLowerCase());
        taken[overwrite && !isSource ? 'replaced' : 'numbered'].push(name);
      }
    }),
  );
  return taken;
}
