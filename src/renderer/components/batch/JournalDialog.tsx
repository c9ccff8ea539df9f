import { useMemo } from 'react';
import {
  type BatchJournalEntry,
  countFiles,
  describeJournalFile,
  describeSource,
  type JournalFile,
  journalCsv,
  journalFiles,
  outputLabel,
} from '../../../core/batch/journal';
import { t } from '../../i18n';
import { batchJournal } from '../../state/batch/batchJournal';
import { clearJournal, openRuns } from '../../state/batch/openRuns';
import { useAppWindow } from '../../window/hooks';
import { saveMade } from '../files/saving/writeMade';
import { Button } from '../kit/controls/Button';
import { Trouble } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { LongList } from '../kit/lists/LongList';
import { shownDate } from '../kit/shownDate';

interface Line {
  key: string;
  likelyHeight: number;
  /** Of one of these. */
  entry?: BatchJournalEntry;
  file?: JournalFile;
}

const linesOf = (journal: readonly BatchJournalEntry[]): Line[] =>
  journal.flatMap((entry, rank) => [
    { key: String(rank), likelyHeight: 36, entry },
    ...journalFiles(entry).map((file, index) => ({ key: `${rank} ${index}`, likelyHeight: 20, file })),
  ]);

/** What earlier runs have made of their files. */
export function JournalDialog({ onClose }: { onClose(): void }) {
  const app = useAppWindow();
  const ended = batchJournal.useEntries();
  const open = openRuns.useEntries();
  const journal = useMemo(() => [...open, ...ended], [open, ended]);
  const lines = useMemo(() => linesOf(journal), [journal]);
  const { trouble, attempt } = useAttempt();
  const isEmpty = journal.length === 0;
  const save = () =>
    saveMade(app, new TextEncoder().encode(journalCsv(journal)), t('Journal des traitements par lots.csv'), {
      name: 'CSV',
      extensions: ['csv'],
    });

  return (
    <Dialog
      title={t('Journal des travaux')}
      size="medium"
      className="batch-journal"
      onClose={onClose}
      aside={
        <>
          <Button disabled={isEmpty} onClick={() => attempt(clearJournal)}>
            {t('Effacer')}
          </Button>
          <Button disabled={isEmpty} onClick={() => attempt(save)}>
            {t('Exporter en CSV…')}
          </Button>
        </>
      }
    >
      {isEmpty ? (
        <p className="hint">{t('Aucun traitement enregistré pour l’instant.')}</p>
      ) : (
        <LongList
          role="group"
          aria-label={t('Journal des travaux')}
          tabIndex={0}
          className="batch-journal-lines"
          rows={lines}
          selectedKey={undefined}
          arrangement={journal}
        >
          {({ entry, file }) => (entry ? <RunLine entry={entry} /> : file && <FileLine file={file} />)}
        </LongList>
      )}
      <Trouble>{trouble}</Trouble>
    </Dialog>
  );
}

function RunLine({ entry }: { entry: BatchJournalEntry }) {
  const [done, failed] = [countFiles(entry, 'done'), countFiles(entry, 'failed')];
  const left = entry.files.length - done - failed;
  return (
    <h4>
      {shownDate(entry.date) ?? entry.date}
      <span>
        {' — '}
        {outputLabel(entry.output)} → {entry.folder} : {t('{done} réussi(s), {failed} en erreur', { done, failed })}
        {entry.files.some(({ toCheck }) => toCheck) &&
          `, ${t('{count} à vérifier', { count: entry.files.filter(({ toCheck }) => toCheck).length })}`}
        {left > 0 && `, ${t('{left} non terminé(s)', { left })}`}
      </span>
    </h4>
  );
}

const FileLine = ({ file }: { file: JournalFile }) => (
  <p className={file.state === 'failed' ? 'trouble' : undefined}>
    {describeSource(file)} : {describeJournalFile(file)}
    {file.numbers && ` — ${file.numbers.first} – ${file.numbers.last}`}
    {file.toCheck && <span className="to-check"> — {t('à vérifier : {toCheck}', { toCheck: file.toCheck })}</span>}
  </p>
);
