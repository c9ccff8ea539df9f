import { useMemo } from 'react';
import { describeFailure } from '../../../core/bates/journal';
import type { BatesLine, BatesReport } from '../../../core/bates/report';
import { fileName } from '../../../shared/fileName';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { useAppWindow } from '../../window/hooks';
import { openResult } from '../files/opening/openResult';
import { Button } from '../kit/controls/Button';
import { Trouble } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { LongList } from '../kit/lists/LongList';

const isNumbered = (line: BatesLine) => 'result' in line;

/** What came of a job. What went wrong comes first. */
export function BatesResult({ report, onClose }: { report: BatesReport; onClose(): void }) {
  const app = useAppWindow();
  const { trouble, attempt } = useAttempt();
  const { lines, pages, folders, journal, journalError } = report;
  const rows = useMemo(() => {
    const all = lines.map(line => ({ key: line.source, likelyHeight: 28, line }));
    return [...all.filter(({ line }) => !isNumbered(line)), ...all.filter(({ line }) => isNumbered(line))];
  }, [lines]);
  const n = lines.filter(isNumbered).length;
  const [folder] = folders;
  return (
    <Dialog
      title={t('Numérotation Bates : résultat')}
      size="wide"
      className="bates-result"
      onClose={onClose}
      footer={
        <>
          {folder && folders.length === 1 && (
            <Button icon="open" onClick={() => attempt(() => app.platform.batch.showFolder(folder))}>
              {t('Ouvrir le dossier')}
            </Button>
          )}
          <Button autoFocus onClick={onClose}>
            {t('Fermer')}
          </Button>
        </>
      }
    >
      <p role="status">
        {t('{n} fichier(s) numéroté(s), {pages} page(s)', { n, pages })}
        {endOf(report)}
        {n < lines.length && (
          <strong className="trouble">
            {' '}
            {t('{n} {n|fichier non numéroté|fichiers non numérotés}.', { n: lines.length - n })}
          </strong>
        )}
      </p>
      <LongList
        role="list"
        aria-label={t('Fichiers numérotés')}
        tabIndex={0}
        className="bates-lines"
        rows={rows}
        selectedKey={undefined}
        arrangement={report}
      >
        {({ line }) => <Line line={line} onOpen={location => attempt(() => openResult(app, location))} />}
      </LongList>
      {journal && <p className="hint copyable">{t('Journal enregistré : {where}', { where: journal })}</p>}
      <Trouble>{journalError && t('Journal non enregistré : {x}', { x: journalError })}</Trouble>
      <Trouble>{trouble}</Trouble>
    </Dialog>
  );
}

/** Of the sentence that sums up. */
function endOf({ first, last }: BatesReport) {
  if (!first || !last) return '.';
  return first === last ? t(' : {first}.', { first }) : t(' : de {first} à {last}.', { first, last });
}

function Line({ line, onOpen }: { line: BatesLine; onOpen(location: string): void }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: the list draws only those in view
    <div role="listitem" className={isNumbered(line) ? 'done' : 'failed'}>
      <Icon name={isNumbered(line) ? 'check' : 'warning'} />
      <p>
        <b title={line.source}>{fileName(line.source)}</b>
        {t('{name} :', { name: '' })}{' '}
        {'result' in line ? (
          <>
            {line.first === line.last
              ? t('{pages} page(s), {first}', line)
              : t('{pages} page(s), {first} à {last}', line)}
            {' → '}
            <button
              type="button"
              className="plain inline-button"
              title={line.result}
              onClick={() => onOpen(line.result)}
            >
              {fileName(line.result)}
            </button>
            {line.note && <span className="hint"> ({line.note})</span>}
          </>
        ) : (
          t('erreur — {error}', { error: describeFailure(line) })
        )}
      </p>
    </div>
  );
}
