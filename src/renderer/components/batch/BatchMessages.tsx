import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import type { BatchFileStatus } from '../../pdf/batch/runBatch';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { batchRun } from '../../state/batch/batch';
import { startBatch } from '../../state/batch/startBatch';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { openResult } from '../files/opening/openResult';
import { Button } from '../kit/controls/Button';
import { Row } from '../kit/controls/fields';
import { PasswordQuestion } from './PasswordQuestion';

/** What the user has to know or to answer. */
export function BatchMessages() {
  const warnings = useSlice(batchRun, ({ warnings }) => warnings);
  const message = useSlice(batchRun, ({ message }) => message);
  const mailNote = useSlice(batchRun, ({ mailNote }) => mailNote);
  const combined = useSlice(batchRun, ({ combined }) => combined);
  const question = useSlice(batchRun, ({ question }) => question);
  return (
    <>
      {warnings && <Warnings warnings={warnings} />}
      {message && <p role="status">{message}</p>}
      {mailNote && <p role="status">{mailNote}</p>}
      {combined && <Combined status={combined} />}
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
