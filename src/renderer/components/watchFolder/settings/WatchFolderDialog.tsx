/*
 * Edits a draft of the watch settings and hands it over when the user saves. Both sections and the
 * controls in between get the same draft and the same `change`, which merges one setting into the
 * latest draft and normalizes the whole. From that draft come the reasons that bar saving: missing
 * folders, a deleted sequence or profile, or one folder for both ends. They count only while
 * watching is switched on, so an unfinished draft can be kept switched off.
 */
import './WatchFolderDialog.css';
import { useState } from 'react';
import { sameish } from '../../../../core/watchFolder/watchCandidate';
import { watchPdfOutput } from '../../../../core/watchFolder/watchOutputs';
import { normalizeWatchSettings, type WatchSettings } from '../../../../core/watchFolder/watchSettings';
import { t } from '../../../i18n';
import { onWindows } from '../../../platform/onWindows';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Field, Select, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import { OutputSection } from './OutputSection';
import { SourceSection, type SourceSectionProps } from './SourceSection';
import { isChoiceGone, type Named, type WatchFieldsProps } from './watchFields';

interface WatchFolderDialogProps extends Omit<SourceSectionProps, keyof WatchFieldsProps> {
  value: WatchSettings;
  /** Absent until they have been read. */
  profiles: readonly Named[] | undefined;
  /**
   * Absent at first like the profiles, and until then no choice counts as deleted.
   */
  sequences: readonly Named[] | undefined;
  /** Fails with a sentence when they can't be kept. */
  onApply(settings: WatchSettings): void;
  /**
   * Leaves the draft alone: the dialog stays mounted beneath the tasks.
   */
  onTasks(): void;
  onClose(): void;
}

/**
 * One at a time is the usual case and is given as undefined, not as 1.
 */
const AT_A_TIME = [undefined, 2, 3, 4].map(value => ({
  value,
  label: value ? String(value) : t('1 (l’un après l’autre)'),
}));

/** What is watched, and what becomes of it. Nothing counts before it is saved. */
export function WatchFolderDialog(props: WatchFolderDialogProps) {
  const { value, profiles, sequences, pickFolder, tryFolder, countFiles, onApply, onTasks, onClose } = props;
  // `value` counts at the first render only; another one given later wouldn't replace the draft.
  const [settings, setSettings] = useState(value);
  // Kept apart from the trouble of saving, so that neither sentence wipes out the other.
  const [profileTrouble, setProfileTrouble] = useState('');
  const { trouble, attempt } = useAttempt();
  // A colour profile comes late, and must not bring back what has been changed since.
  const change: WatchFieldsProps['change'] = changed =>
    setSettings(settings => normalizeWatchSettings({ ...settings, ...changed }));

  const { enabled, input, output, processes, tray, clearSuccess } = settings;
  // Without the check of `input`, two empty folders would count as the same one. As it is, '' and
  // '' give false, and the sentence about choosing both folders speaks instead.
  const isSame = !!input && sameish(input) === sameish(output);
  // This and the next two are either false or a sentence. The answer takes the first sentence in
  // that order, so a missing folder is named before a deleted sequence.
  const lacksFolder = enabled && (!input || !output) && t('Choisissez les deux dossiers.');
  const lacksSequence = enabled && isChoiceGone(settings.sequenceId, sequences) && t('Choisissez une séquence.');
  // A deleted profile must not hold up a result that needs none. A sequence counts as needing one
  // whatever the format says, since it sets its own.
  const usesProfile = !!settings.sequenceId || watchPdfOutput(settings.format ?? 'pdf');
  const lacksProfile =
    enabled && usesProfile && isChoiceGone(settings.profileId, profiles) && t('Choisissez un profil de création.');

  return (
    <Dialog
      title={t('Dossier surveillé')}
      size="medium"
      className="dialog-columns"
      onClose={onClose}
      answer={{
        label: t('Enregistrer'),
        // onApply throws when the settings can't be kept. Run through `attempt`, that becomes the
        // trouble shown at the end of the dialog.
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
        <SourceSection {...{ settings, change, pickFolder, tryFolder, countFiles }} />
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
          lacksProfile={isChoiceGone(value.profileId, profiles)}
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
