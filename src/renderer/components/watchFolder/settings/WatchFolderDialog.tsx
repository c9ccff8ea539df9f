import { onWindows } from '../../../platform/onWindows';
import './WatchFolderDialog.css';
import { useState } from 'react';
import { sameish } from '../../../../core/watchFolder/watchCandidate';
import { watchPdfOutput } from '../../../../core/watchFolder/watchOutputs';
import { normalizeWatchSettings, type WatchSettings } from '../../../../core/watchFolder/watchSettings';
import { WATCH_SOURCES, type WatchSource } from '../../../../core/watchFolder/watchSources';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { Checkbox, Field, Select, Trouble } from '../../kit/fields';
import { Section } from '../../kit/Section';
import { useAttempt } from '../../kit/useAttempt';
import { FolderField } from './FolderField';
import { OutputSection } from './OutputSection';
import { useAnswer } from './useAnswer';
import { isGone, type Named, type WatchFieldsProps } from './watchFields';

interface WatchFolderDialogProps {
  value: WatchSettings;
  /** Absent until they have been read. */
  profiles: readonly Named[] | undefined;
  sequences: readonly Named[] | undefined;
  /** Null when the user cancels. */
  pickFolder(title: string): Promise<string | null>;
  /** Fails with a sentence when it can't be used. */
  tryFolder(folder: string): Promise<void>;
  /** How many files lie there that would be taken at once. */
  countFiles(settings: WatchSettings): Promise<number>;
  /** Fails with a sentence when they can't be kept. */
  onApply(settings: WatchSettings): void;
  onTasks(): void;
  onClose(): void;
}

const SOURCES = Object.entries(WATCH_SOURCES).map(([value, { label }]) => ({
  value: value as WatchSource,
  label: t(label),
}));

const AT_A_TIME = [undefined, 2, 3, 4].map(value => ({
  value,
  label: value ? String(value) : t('1 (l’un après l’autre)'),
}));

/** What is watched, and what becomes of it. Nothing counts before it is saved. */
export function WatchFolderDialog(props: WatchFolderDialogProps) {
  const { value, profiles, sequences, pickFolder, tryFolder, countFiles, onApply, onTasks, onClose } = props;
  const [settings, setSettings] = useState(value);
  const [profileTrouble, setProfileTrouble] = useState('');
  const { trouble, attempt } = useAttempt();
  // A colour profile comes late, and must not bring back what has been changed since.
  const change: WatchFieldsProps['change'] = changed =>
    setSettings(settings => normalizeWatchSettings({ ...settings, ...changed }));

  const { enabled, input, output, subfolders, source, processes, tray, clearSuccess } = settings;
  const isSame = !!input && sameish(input) === sameish(output);
  const lacksFolder = enabled && (!input || !output) && t('Choisissez les deux dossiers.');
  const lacksSequence = enabled && isGone(settings.sequenceId, sequences) && t('Choisissez une séquence.');
  const usesProfile = !!settings.sequenceId || watchPdfOutput(settings.format ?? 'pdf');
  const lacksProfile =
    enabled && usesProfile && isGone(settings.profileId, profiles) && t('Choisissez un profil de création.');

  return (
    <Dialog
      title={t('Dossier surveillé')}
      size="medium"
      className="dialog-columns"
      onClose={onClose}
      answer={{
        label: t('Enregistrer'),
        give: () => attempt(() => onApply(settings)),
        refusal: lacksFolder || lacksSequence || lacksProfile,
        disabled: enabled && isSame,
      }}
      aside={<Button onClick={onTasks}>{t('Tâches et journal…')}</Button>}
    >
      <p className="hint">
        {t(
          'Les fichiers déposés dans le dossier surveillé sont convertis dans le dossier de sortie, puis rangés dans le sous-dossier « Traités » du dossier surveillé. La surveillance fonctionne tant qu’Ostrel PDF est ouvert.',
        )}
      </p>
      <div>
        <Checkbox label={t('Surveiller le dossier')} checked={enabled} onChange={enabled => change({ enabled })} />
        {!enabled && input && output && (
          <p className="hint" role="status">
            {t('Cochez cette case pour que les fichiers soient convertis.')}
          </p>
        )}
        <Section icon="folder" title={t('Source')}>
          <FolderField
            label={t('Dossier surveillé :')}
            folder={input}
            pick={() => pickFolder(t('Dossier à surveiller'))}
            tryFolder={tryFolder}
            onChange={input => change({ input })}
          />
          <Checkbox
            label={t('Surveiller aussi ses sous-dossiers')}
            checked={!!subfolders}
            onChange={subfolders => change({ subfolders })}
          />
          <Field
            label={t('Fichiers pris')}
            hint={
              source
                ? undefined
                : t('Pour prendre aussi les PDF, choisissez « Tous les fichiers convertibles, et les PDF ».')
            }
          >
            <Select value={source ?? 'all'} options={SOURCES} onChange={source => change({ source })} />
          </Field>
          {enabled && <PresentFiles {...{ settings, countFiles }} />}
        </Section>
        <Section icon="gear" title={t('Réglages')}>
          <Field label={t('Fichiers traités en même temps')}>
            <Select value={processes} options={AT_A_TIME} onChange={processes => change({ processes })} />
          </Field>
          <Checkbox
            label={
              onWindows
                ? t('Icône dans la zone de notification de Windows tant que la surveillance est active')
                : t('Icône dans la zone de notification tant que la surveillance est active')
            }
            checked={!!tray}
            onChange={tray => change({ tray })}
          />
          <Checkbox
            label={t('Effacer du journal les conversions réussies (seuls les échecs y restent)')}
            checked={!!clearSuccess}
            onChange={clearSuccess => change({ clearSuccess })}
          />
        </Section>
      </div>
      <div>
        <OutputSection
          {...{ settings, change, profiles, sequences, tryFolder }}
          lacksProfile={isGone(value.profileId, profiles)}
          pickFolder={() => pickFolder(t('Dossier où ranger les PDF produits'))}
          onTrouble={setProfileTrouble}
        />
      </div>
      <Trouble>{isSame && t('Le dossier des PDF doit être différent du dossier surveillé.')}</Trouble>
      <Trouble>{profileTrouble}</Trouble>
      <Trouble>{trouble}</Trouble>
    </Dialog>
  );
}

type PresentFilesProps = Pick<WatchFolderDialogProps, 'countFiles'> & Pick<WatchFieldsProps, 'settings'>;

/** Who chooses a folder that is in use must know that its files will move. */
function PresentFiles({ settings, countFiles }: PresentFilesProps) {
  const { input, output, subfolders, source } = settings;
  const count = useAnswer(() => countFiles(settings), [input, output, subfolders, source].join('\n'), 0);
  return (
    count > 0 && (
      <p className="hint" role="status">
        {t('{n} fichier(s) s’y trouvent déjà : ils seront convertis, puis rangés dans « Traités ».', { n: count })}
      </p>
    )
  );
}
