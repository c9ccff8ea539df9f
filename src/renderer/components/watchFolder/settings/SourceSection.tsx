/*
 * Lets the user choose the folder to watch and the kinds of files to take, and warns of files that
 * already lie there. The settings come from the dialog and changes go back to it. While watching
 * is switched on, the files are counted again whenever a setting that bears on the count changes,
 * so the warning fits what is on screen and not what was saved.
 */
import type { WatchSettings } from '../../../../core/watchFolder/watchSettings';
import { WATCH_SOURCES, type WatchSource } from '../../../../core/watchFolder/watchSources';
import { t } from '../../../i18n';
import { Checkbox, Field, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { FolderField } from './FolderField';
import { useAnswer } from './useAnswer';
import type { WatchFieldsProps } from './watchFields';

export interface SourceSectionProps extends WatchFieldsProps {
  /** Null when the user cancels. */
  pickFolder(title: string): Promise<string | null>;
  /** Fails with a sentence when it can't be used. */
  tryFolder(folder: string): Promise<void>;
  /** How many files lie there that would be taken at once. */
  countFiles(settings: WatchSettings): Promise<number>;
}

/**
 * Each key of WATCH_SOURCES becomes a value of the list, in the order in which they stand there.
 */
const SOURCES = Object.entries(WATCH_SOURCES).map(([value, { label }]) => ({
  value: value as WatchSource,
  label: t(label),
}));

/** What is watched, and which files are taken. */
export function SourceSection({ settings, change, pickFolder, tryFolder, countFiles }: SourceSectionProps) {
  // A source that isn't set shows as 'all' in the list, and the hint about PDF files appears in
  // that case alone.
  const { enabled, input, subfolders, source } = settings;
  return (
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
  );
}

/** Who chooses a folder that is in use must know that its files will move. */
function PresentFiles({ settings, countFiles }: Pick<SourceSectionProps, 'settings' | 'countFiles'>) {
  const { input, output, subfolders, source } = settings;
  // The key decides when to count anew, so a setting that changes the result must be in it;
  // another number of parallel files, for instance, asks nothing. The line breaks keep
  // neighbouring values apart: 'ab' and 'c' don't read like 'a' and 'bc'. While a count is under
  // way, or when it fails, 0 stands and no hint is shown.
  const count = useAnswer(() => countFiles(settings), [input, output, subfolders, source].join('\n'), 0);
  return (
    count > 0 && (
      <p className="hint" role="status">
        {t(
          '{n} {n|fichier s’y trouve déjà : il sera converti, puis rangé|fichiers s’y trouvent déjà : ils seront convertis, puis rangés} dans « Traités ».',
          { n: count },
        )}
      </p>
    )
  );
}
