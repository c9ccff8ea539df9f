/*
 * Manages the full-text indexes: the list on one side, the settings of the shown index on the
 * other, and below them the outcome of the last action. It reads the known indexes when it opens
 * and again when their list changes. Actions of both sides pass through attempt, which clears the
 * former error and report before it begins. An update runs under an AbortController and fills
 * progress, which also serves as the sign that the dialog is busy; closing the dialog aborts it.
 */
import './IndexManagerDialog.css';
import { useEffect, useRef, useState } from 'react';
import { WORKSTATION_INDEX } from '../../../../core/search/textIndex/indexPaths';
import { t } from '../../../i18n';
import type { UpdateMode } from '../../../pdf/fileSearch/indexKeeper';
import type { IndexProgress, UpdateReport } from '../../../pdf/fileSearch/updateIndex';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { useIndexList } from '../../../state/search/indexList';
import { textIndexState } from '../../../state/search/textIndexes';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { IndexList } from './IndexList';
import { IndexSettingsFields } from './IndexSettingsFields';
import { changeIndex, readKnownIndexes, sentencesOf, updateIndex } from './knownIndexes';

/**
 * The mode goes to updateIndex as it stands; label and title dress its button. They are translated
 * once, when the module is loaded.
 */
const MODES: readonly [mode: UpdateMode, label: string, title: string][] = [
  ['update', t('Mettre à jour'), t('Relire les PDF nouveaux ou modifiés, retirer ceux qui ont disparu')],
  ['rebuild', t('Régénérer'), t('Tout relire, comme un nouvel index')],
  ['purge', t('Purger'), t('Retirer les PDF disparus ou exclus, sans relire les autres')],
];

export function IndexManagerDialog({ onClose }: { onClose(): void }) {
  const app = useAppWindow();
  const list = useIndexList();
  const { read } = useSlice(textIndexState);
  const [chosen, setChosen] = useState(WORKSTATION_INDEX);
  const [progress, setProgress] = useState<IndexProgress | null>(null);
  const [report, setReport] = useState<UpdateReport | null>(null);
  const [error, setError] = useState('');
  const running = useRef<AbortController | null>(null);
  // One string of the locations, compared by value: the effect below runs when an index joins or
  // leaves the list, but not when one is merely ticked.
  const known = String(list.map(({ location }) => location));
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab may add one
  useEffect(() => void readKnownIndexes(app), [app, known]);
  useEffect(() => () => running.current?.abort(), []);

  // The chosen index may have left the list in the meantime, for instance by way of another tab;
  // the workstation's index then takes its place.
  const { location } = list.find(entry => entry.location === chosen) ?? { location: WORKSTATION_INDEX };
  // Undefined while it has not been read, null when it is unreadable or missing. The text shown in
  // place of the settings depends on this difference.
  const index = read.get(location);
  // An index without folders has nothing to go through, so its update buttons are disabled.
  const hasFolders = !!index?.settings.folders.length;

  /** One action at a time tells what went wrong. */
  async function attempt(action: () => unknown) {
    setError('');
    setReport(null);
    try {
      await action();
    } catch (error) {
      setError(describeLoadError(error));
    }
  }
  // The location is the one shown at the click: looking at another index during the update does
  // not divert it.
  const run = (mode: UpdateMode) =>
    attempt(async () => {
      const current = new AbortController();
      running.current = current;
      // Set before the first file is known, so that the buttons give way to the stop button at
      // once. It reads 0/0 until updateIndex reports.
      setProgress({ done: 0, total: 0, current: '' });
      try {
        setReport(await updateIndex(app, location, mode, setProgress, current.signal));
      } finally {
        // Needed after a failure or a stop as well, or the dialog would stay busy.
        setProgress(null);
      }
    });

  const actions = progress ? (
    <>
      <p role="status" title={progress.current}>
        {t('Indexation : {done}/{total}…', { ...progress })}
      </p>
      <Button onClick={() => running.current?.abort()}>{t('Arrêter')}</Button>
    </>
  ) : (
    <>
      {MODES.map(([mode, label, title]) => (
        <Button key={mode} title={title} disabled={!hasFolders} onClick={() => run(mode)}>
          {label}
        </Button>
      ))}
      {index && !hasFolders && <span className="hint">{t('Ajoutez un dossier à indexer.')}</span>}
    </>
  );

  // The settings fields are keyed by location, so another index mounts them afresh and a draft
  // typed for one is not carried over to the other.
  return (
    <Dialog title={t('Index plein texte')} size="large" aside={actions} onClose={onClose}>
      <div className="index-manager">
        <IndexList shown={location} onShow={setChosen} attempt={attempt} isBusy={progress !== null} />
        <section aria-label={t('Réglages de l’index')}>
          {index ? (
            <IndexSettingsFields
              key={location}
              location={location}
              index={index}
              attempt={attempt}
              onChange={after =>
                attempt(() =>
                  changeIndex(app, location, index.settings, after).catch(cause => {
                    // Says that the change was not saved, which the bare cause would not tell, and
                    // keeps that cause.
                    throw new Error(t('Index non enregistré : {x}', { x: describeLoadError(cause) }), { cause });
                  }),
                )
              }
            />
          ) : (
            <p>{index === null ? t('Index illisible ou introuvable à cet emplacement.') : t('Lecture…')}</p>
          )}
        </section>
      </div>
      <Trouble>{error}</Trouble>
      {report && <Report {...report} />}
    </Dialog>
  );
}

/** What an update could not do. */
function Report(report: UpdateReport) {
  const { unread } = report;
  // The names of unread files are folded under a summary, which is left out when there are none.
  return (
    <div role="status">
      {sentencesOf(report).map(sentence => (
        <p key={sentence}>{sentence}</p>
      ))}
      {unread.length > 0 && (
        <details>
          <summary>{t('Lesquels ?')}</summary>
          <ul className="index-unread" aria-label={t('Fichiers non lus')}>
            {unread.map(({ name, message }, rank) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: files of several folders have one name
              <li key={rank}>
                {name} : {message}
              </li>
            ))}
          </ul>
        </details>
      )}
    </div>
  );
}
