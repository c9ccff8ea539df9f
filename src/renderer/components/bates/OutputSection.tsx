import { useEffect, useState } from 'react';
import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import { folderOf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { areOwnNames, batesChoices, batesFiles, batesRun, wantedName } from '../../state/bates/batesDialog';
import { batesFacts } from '../../state/bates/batesFacts';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Checkbox, RadioGroup, Row } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';

/** Where the numbered files go, and under which names. */
export function OutputSection({ settings }: { settings: HeaderFooterSettings }) {
  const app = useAppWindow();
  const choices = useSlice(batesChoices);
  const { files } = useSlice(batesFiles);
  const { sameFolder, folder, overwrite, hasJournal, journalFolder } = choices;
  const change = (changed: Partial<typeof choices>) => app.set(batesChoices, changed);
  const replacesNone = areOwnNames(files, choices);
  return (
    <Section icon="save" title={t('Sortie')}>
      <RadioGroup
        label={t('Dossier des fichiers numérotés')}
        value={sameFolder}
        options={[
          { value: true, label: t('Dossier du fichier d’origine') },
          {
            value: false,
            label: t('Autre dossier'),
            details: (
              <FolderChoice
                title={t('Dossier où enregistrer les fichiers numérotés')}
                folder={folder}
                none={t('Aucun dossier choisi')}
                onPick={folder => change({ folder })}
              />
            ),
          },
        ]}
        onChange={sameFolder => change({ sameFolder })}
      />
      <NameChoice />
      <Example settings={settings} replaces={overwrite && !replacesNone} />
      <Checkbox
        label={t('Remplacer les fichiers existants du même nom (sinon le nouveau est numéroté « (2) »)')}
        title={
          replacesNone
            ? t(
                'Même dossier et même nom : le fichier d’origine n’est jamais remplacé, le résultat est numéroté « (2) ».',
              )
            : undefined
        }
        disabled={replacesNone}
        checked={overwrite && !replacesNone}
        onChange={overwrite => change({ overwrite })}
      />
      <Checkbox
        label={t('Journal automatique (fichier CSV)')}
        checked={hasJournal}
        onChange={hasJournal => change({ hasJournal })}
      />
      {hasJournal && (
        <FolderChoice
          title={t('Dossier du journal')}
          folder={journalFolder}
          none={t('dans le dossier des fichiers numérotés')}
          onPick={journalFolder => change({ journalFolder })}
        />
      )}
    </Section>
  );
}

function NameChoice() {
  const app = useAppWindow();
  const { naming, prefix, suffix } = useSlice(batesChoices);
  return (
    <RadioGroup<typeof naming>
      label={t('Nom des fichiers numérotés')}
      value={naming}
      options={[
        { value: 'keep', label: t('Garder le nom d’origine') },
        {
          value: 'affix',
          label: t('Ajouter un préfixe et un suffixe'),
          details: (
            <Row className="bates-names">
              <label>
                {t('Préfixe')}
                <input value={prefix} onChange={({ target }) => app.set(batesChoices, { prefix: target.value })} />
              </label>
              <label>
                {t('Suffixe')}
                <input value={suffix} onChange={({ target }) => app.set(batesChoices, { suffix: target.value })} />
              </label>
            </Row>
          ),
        },
        { value: 'bates', label: t('Remplacer par les numéros Bates de début et de fin') },
      ]}
      onChange={naming => app.set(batesChoices, { naming })}
    />
  );
}

interface FolderChoiceProps {
  title: string;
  folder: string | null;
  /** While none is chosen. */
  none: string;
  onPick(folder: string): void;
}

function FolderChoice({ title, folder, none, onPick }: FolderChoiceProps) {
  const app = useAppWindow();
  async function pick() {
    try {
      const picked = await app.platform.batch.pickFolder(title);
      if (picked) onPick(picked);
    } catch (error) {
      app.set(batesRun, { message: describeLoadError(error) });
    }
  }
  return (
    <Row className="bates-folder">
      <span className={folder ? 'copyable' : 'hint'} title={folder || undefined}>
        {folder || none}
      </span>
      <Button onClick={pick}>{t('Parcourir…')}</Button>
    </Row>
  );
}

/** The name of the first result, as it will be. */
function Example({ settings, replaces }: { settings: HeaderFooterSettings; replaces: boolean }) {
  const choices = useSlice(batesChoices);
  const { known } = useSlice(batesFacts);
  const first = useSlice(batesFiles, ({ files }) => files[0]);
  const folder = (choices.sameFolder ? first && folderOf(first.location) : choices.folder) ?? '';
  const wanted = first ? wantedName(first, { ...choices, settings }, known.get(first.location)) : '';
  const name = useFreeName(replaces ? '' : folder, wanted);
  return first && <p className="hint">{t('ex. « {name} »', { name })}</p>;
}

const MOST_NAMES = 20;
const TYPING_MS = 250;

/** The folder may have a file of that name, and one of the next. */
function useFreeName(folder: string, wanted: string) {
  const { platform } = useAppWindow();
  const report = useSlice(batesRun, ({ report }) => report);
  const [found, setFound] = useState({ folder, wanted, name: wanted });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a job has left its files there
  useEffect(() => {
    if (!folder || !wanted) return;
    let isOver = false;
    const names = Array.from({ length: MOST_NAMES }, (_, at) =>
      at === 0 ? wanted : wanted.replace(/\.pdf$/, ` (${at + 1}).pdf`),
    );
    const timer = setTimeout(async () => {
      const { existing } = await platform.batch
        .inspectTargets(folder, names)
        .catch(() => ({ existing: [] as string[] }));
      const name = names.find(name => !existing.includes(name));
      if (!isOver && name) setFound({ folder, wanted, name });
    }, TYPING_MS);
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [platform, folder, wanted, report]);
  return found.folder === folder && found.wanted === wanted ? found.name : wanted;
}
