import { Button } from '../components/kit/controls/Button';
import { t } from '../i18n';
import { core } from './core';
import { PrintFrame } from './PrintFrame';

interface PrintNoticeProps {
  title?: string;
  text: string;
  /** A button that comes for a moment would take the key that was meant for the next one. */
  isPassing?: boolean;
}

/** In place of what can't be shown. */
export const PrintNotice = ({ title = t('Impression'), text, isPassing }: PrintNoticeProps) => (
  <PrintFrame
    title={title}
    onLeave={core.closePrintWindow}
    buttons={
      !isPassing && (
        <Button autoFocus onClick={core.closePrintWindow}>
          {t('Fermer')}
        </Button>
      )
    }
  >
    <p role="status">{text}</p>
  </PrintFrame>
);

export const FailureNotice = () => (
  <PrintNotice
    title={t('Ostrel PDF a rencontré un problème')}
    text={t('Cette fenêtre s’est arrêtée. Les profils enregistrés et l’impression reçue ne sont pas touchés.')}
  />
);
