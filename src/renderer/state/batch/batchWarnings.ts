import { countsEachFile } from '../../../core/batch/countedAsOne';
import type { SequenceSettings } from '../../../core/batch/sequence';
import { sequenceBatchOptions } from '../../../core/batch/sequenceBatchOptions';
import { allProfiles } from '../../../core/creationProfiles/builtinProfiles';
import { isPdfOutput, outputName } from '../../../core/document/outputs';
import { folderOf, pathIn } from '../../../shared/fileName';
import { someNames } from '../../../shared/someNames';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { loadProfiles } from '../creationProfiles/profiles';
import { askedAnew, batchChoices, batchOriginals, toRun } from './batch';
import type { ListedFile } from './fileList';
import { openInTabs } from './openInTabs';

/** What the user has to know before his files are worked on. What can't be found out holds up nothing. */
export async function batchWarnings(app: AppWindow): Promise<string[]> {
  const files = app.get(toRun);
  const { settings, security, signature } = app.get(batchChoices);
  const { protect, sign } = app.get(askedAnew);
  const isOpen = isPdfOutput(settings.output) && !security && !signature;
  const areGone = await app.platform.missingFiles(files.map(({ location }) => location)).catch(() => []);
  const missing = files.filter((_, index) => areGone[index]);
  const documents = await openInTabs(app).catch(() => []);
  const changed = documents.filter(({ dirty, location }) => dirty && files.some(file => file.location === location));
  const { replaced, numbered } = await takenNames(app, files, settings);
  const { output, profileId } = settings;
  const { combine, ...asked } = sequenceBatchOptions(settings, []);
  return [
    isPdfOutput(output) &&
      !!profileId &&
      !allProfiles(await loadProfiles()).some(({ id }) => id === profileId) &&
      t('Le profil de création choisi n’existe plus : les fichiers seront faits sans lui, ni sa protection.'),
    isOpen &&
      protect &&
      t(
        'La séquence protège les fichiers par un mot de passe, que vous n’avez pas redonné : les résultats n’en auront pas.',
      ),
    isOpen && sign && t('La séquence signe les fichiers : redonnez la signature, ou ils ne seront pas signés.'),
    missing.length > 0 &&
      t('{length} fichier(s) introuvable(s) ou illisible(s) : {join} (ils seront signalés en erreur).', {
        length: missing.length,
        join: someNames(missing.map(({ name }) => name)),
      }),
    changed.length > 0 &&
      t('Modifications non enregistrées de {names} : le traitement part du fichier enregistré.', {
        names: someNames(changed.map(({ title }) => title)),
      }),
    settings.redact.on &&
      !isPdfOutput(settings.output) &&
      t('Rien ne sera caviardé : seuls les résultats en PDF peuvent l’être.'),
    !!combine &&
      countsEachFile(asked) &&
      t(
        'Les pages seront numérotées fichier par fichier, et non dans le document réuni : l’en-tête, le pied de page ou le filigrane nomme aussi ce qui est propre à chaque fichier.',
      ),
    existing(replaced, t('ils seront remplacés')),
    existing(numbered, t('les nouveaux seront numérotés « (2) »')),
  ].filter(text => text !== false);
}

const existing = (names: readonly string[], x2: string) =>
  names.length > 0 &&
  t('{length} fichier(s) existent déjà dans le dossier ({join}{x}) : {x2}.', {
    length: names.length,
    join: someNames(names),
    x: '',
    x2,
  });

/** The names that results would have, and which are there already. */
async function takenNames(app: AppWindow, files: readonly ListedFile[], settings: SequenceSettings) {
  const taken = { replaced: [] as string[], numbered: [] as string[] };
  const { output, prefix, suffix, overwrite, mail, askEach, sameFolder, folder } = settings;
  // Beside its file, a result that replaces nothing needs no question; nor does the one that all files become.
  const { combine } = sequenceBatchOptions(settings, []);
  if (mail || askEach || ((sameFolder || combine) && !overwrite)) return taken;
  const wholes = files.slice(0, 1).map(file => ({ ...file, name: `${t('Lot combiné')}.pdf` }));

  const names = new Map<string, Set<string>>();
  for (const file of combine ? wholes : files) {
    const target = sameFolder ? folderOf(file.location) : folder;
    if (!target) continue;
    const inFolder = names.get(target) ?? new Set();
    names.set(target, inFolder.add(outputName(file.name, output, prefix, suffix)));
  }
  const sources = new Set(app.get(batchOriginals).map(location => location.toLowerCase()));
  await Promise.all(
    Array.from(names, async ([target, wanted]) => {
      const { existing } = await app.platform.batch.inspectTargets(target, [...wanted]).catch(() => ({ existing: [] }));
      for (const name of existing) {
        const isSource = sources.has(pathIn(target, name).toLowerCase());
        taken[overwrite && !isSource ? 'replaced' : 'numbered'].push(name);
      }
    }),
  );
  return taken;
}
