import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import type { BatchFileStatus } from '../../pdf/batch/runBatch';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { batchFiles, batchRun, keepLocked, lockedFiles } from '../../state/batch/batch';
import { startBatch } from '../../state/batch/startBatch';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { openResult } from '../files/opening/openResult';
import { Button } from '../kit/controls/Button';
import { Row } from '../kit/controls/fields';
import { BrokenRun } from './BrokenRun';
import { PasswordQuestion } from './PasswordQuestion';

/** What the user has to know or to answer. */
export function BatchMessages() {
  const warnings = useSlice(batchRun, ({ warnings }) => warnings);
  const message = useSlice(batchRun, ({ message }) => message);
  const mailNote = useSlice(batchRun, ({ mailNote }) => mailNote);
  const combined = useSlice(batchRun, ({ combined }) => combined);
  const question = useSlice(batchRun, ({ question }) => question);
  const isFinished = useSlice(batchRun, ({ phase }) => phase === 'finished');
  const hasNoFiles = useSlice(batchFiles, ({ files }) => files.length === 0);
  return (
    <>
      {hasNoFiles && <BrokenRun />}
      {warnings && <Warnings warnings={warnings} />}
      {message && <p role="status">{message}</p>}
      {mailNote && <p role="status">{mailNote}</p>}
      {combined && <Combined status={combined} />}
      {isFinished && !combined && <Locked />}
      {question && <PasswordQuestion {...question} />}
    </>
  );
}

function Warnings({ warnings }: { warnings: readonly string[] }) {
  const app = useAppWindow();
  return (
    <div role="alert" className="batch-notice">
      <b>{t('Avant de lancer :')}</b>
      <ul>
        {warnings.map(warning => (
          <li key={warning}>{warning}</li>
        ))}
      </ul>
      <Row>
        <Button onClick={() => app.set(batchRun, { warnings: null })}>{t('Revoir')}</Button>
        <Button autoFocus kind="primary" onClick={() => startBatch(app)}>
          {t('Lancer quand même')}
        </Button>
      </Row>
    </div>
  );
}

/** Files that nobody was there for. */
function Locked() {
  const app = useAppWindow();
  const { length: n } = useSlice(lockedFiles);
  function go() {
    keepLocked(app);
    return startBatch(app);
  }
  if (n === 0) return null;
  return (
    <Row className="batch-notice">
      <Icon name="warning" />
      <p role="status" className="spacer">
        {t(
          '{n} {n|fichier protégé n’a pas été traité, faute de|fichiers protégés n’ont pas été traités, faute de} mot de passe.',
          { n },
        )}
      </p>
      <Button title={t('Ne traiter que ces fichiers, avec les mêmes réglages')} onClick={go}>
        {t('Donner les mots de passe')}
      </Button>
    </Row>
  );
}

/** What all files become together has no row. */
function Combined({ status }: { status: BatchFileStatus }) {
  const app = useAppWindow();
  const attempt = (action: (app: AppWindow) => Promise<unknown>) => () =>
    action(app).catch(error => app.set(batchRun, { message: describeLoadError(error) }));
  if (status.state === 'running') return <p className="hint">{t(status.detail)}</p>;
  if (status.state !== 'done') return null;
  const { name, note, toCheck, location } = status;
  return (
    <Row className="batch-notice">
      <Icon name={toCheck ? 'warning' : 'check'} />
      <p role="status" className="spacer">
        <b>{name}</b> — {t(note)}
      </p>
      {location && (
        <>
          <Button icon="open" onClick={attempt(app => openResult(app, location))}>
            {t('Ouvrir')}
          </Button>
          <Button icon="folder" onClick={attempt(({ platform }) => platform.showInFolder(location))}>
            {t('Afficher le dossier')}
          </Button>
        </>
      )}
    </Row>
  );
}
