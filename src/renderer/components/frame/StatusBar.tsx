import './StatusBar.css';
import { t } from '../../i18n';
import { status, statusDetail, statusLine } from '../../state/status';
import { useAppWindow, useSlice } from '../../window/hooks';
import { cancelActions } from '../../window/runner';
import { Button } from '../kit/Button';

export function StatusBar() {
  const app = useAppWindow();
  const line = useSlice(statusLine);
  const detail = useSlice(statusDetail);
  const progress = useSlice(status, ({ progress }) => progress);

  return (
    <footer className="status-bar">
      {/* A screen reader hears the result, and not every step on the way. */}
      <p role="status" aria-busy={!!progress} title={line}>
        {line}
      </p>
      {progress && (
        <>
          <progress aria-label={t('Avancement')} value={progress.done} max={Math.max(progress.total, 1)} />
          <Button kind="plain" onClick={() => cancelActions(app)}>
            {t('Annuler')}
          </Button>
        </>
      )}
      <span className="spacer" />
      <span className="hint">{detail}</span>
    </footer>
  );
}
