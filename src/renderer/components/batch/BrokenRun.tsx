import { useEffect, useState } from 'react';
import { type BatchJournalEntry, countFiles } from '../../../core/batch/journal';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { brokenRun, leaveRun, leftOver, openRuns, resumeRun } from '../../state/batch/openRuns';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Row, Trouble } from '../kit/controls/fields';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { shownDate } from '../kit/shownDate';

/** Says what a power cut has left of a run, and goes on with it. */
export function BrokenRun() {
  const app = useAppWindow();
  const known = openRuns.useEntries();
  const [run, setRun] = useState<BatchJournalEntry>();
  const { trouble, attempt } = useAttempt();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is looked for again when the list has changed
  useEffect(() => void brokenRun().then(setRun, () => {}), [known]);
  if (!run) return null;
  return (
    <Row className="batch-notice">
      <Icon name="warning" />
      <p role="status" className="spacer">
        {t(
          'Traitement du {date} interrompu avant la fin : {done} {done|fichier terminé|fichiers terminés} sur {count}.',
          {
            date: shownDate(run.date) ?? run.date,
            done: countFiles(run, 'done'),
            count: run.files.length,
          },
        )}
      </p>
      <Button kind="primary" onClick={() => attempt(() => resumeRun(app, run))}>
        {t('Reprendre les autres ({n})', { n: leftOver(run).length })}
      </Button>
      <Button onClick={() => attempt(() => leaveRun(run))}>{t('Ne pas reprendre')}</Button>
      <Trouble>{trouble}</Trouble>
    </Row>
  );
}
