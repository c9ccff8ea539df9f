import type { PrintSettings } from '../../../bridge/printWindow';
import type { PrintProfile } from '../../../core/printProfiles/printProfile';
import { Button } from '../../components/kit/controls/Button';
import { Checkbox, Field, FieldGroup } from '../../components/kit/controls/fields';
import { Section } from '../../components/kit/dialogs/Section';
import { t } from '../../i18n';
import { AfterFields } from './AfterFields';
import type { AskingPartProps } from './formPart';

interface AutomationTabProps extends AskingPartProps {
  settings: PrintSettings;
}

/** Where the PDF goes, and what follows. */
export function AutomationTab({ settings, ...part }: AutomationTabProps) {
  const { profile, change, attempt } = part;
  const { output } = profile;
  const { documents } = settings;
  const changeOutput = (changed: Partial<PrintProfile['output']>) => change({ output: { ...output, ...changed } });
  const chooseFolder = () =>
    attempt(async () => {
      const folder = await window.desktop?.pickFolder(t('Dossier des PDF créés'), output.folder || documents);
      if (folder) changeOutput({ folder });
    });

  return (
    <>
      <Section icon="folder" title={t('Enregistrement')}>
        <FieldGroup label={t('Dossier')}>
          <span className="profile-choice" title={output.folder || documents}>
            {output.folder || `${t('Documents')} (${documents})`}
          </span>
          <Button onClick={chooseFolder}>{t('Parcourir…')}</Button>
          {output.folder && <Button onClick={() => changeOutput({ folder: '' })}>{t('Documents')}</Button>}
        </FieldGroup>
        <Field label={t('Nom du fichier')} hint={nameHint()}>
          <input
            type="text"
            value={output.fileName}
            onChange={({ target }) => changeOutput({ fileName: target.value })}
          />
        </Field>
        <Checkbox
          label={t(
            'Enregistrer directement dans ce dossier, sans demander (un fichier existant n’est jamais remplacé)',
          )}
          checked={output.autoSave}
          onChange={autoSave => changeOutput({ autoSave })}
        />
      </Section>
      <Section icon="bolt" title={t('Après la création')}>
        <AfterFields {...part} cloud={settings.cloud} />
      </Section>
    </>
  );
}

/** With the present date, as names have it. What stands in braces is typed as it is. */
function nameHint() {
  const [day, time] = new Date().toLocaleString('sv').replaceAll(':', '-').split(' ');
  return t('{nom} : document imprimé · {date} : {day} · {heure} : {time} · {profil} : nom du profil', {
    nom: '{nom}',
    date: '{date}',
    heure: '{heure}',
    profil: '{profil}',
    day,
    time,
  });
}
