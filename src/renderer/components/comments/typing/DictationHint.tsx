import { t } from '../../../i18n';
import { onWindows } from '../../../platform/onWindows';

/** Windows types what one says. Without a text, its tooltip has it. */
export const DictationHint = ({ short }: { short?: boolean }) =>
  onWindows && (
    <span
      className="dictation-hint"
      title={short ? t('Faites Windows + H pour activer la dictée vocale de votre Windows') : undefined}
    >
      🎤 {!short && t('Faites')} <kbd>{short ? '⊞' : 'Windows'}</kbd> + <kbd>H</kbd>{' '}
      {!short && t('pour activer la dictée vocale de votre Windows')}
    </span>
  );
