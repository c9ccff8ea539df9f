import type { MouseEvent } from 'react';
import { flushSync } from 'react-dom';
import { Button } from '../../components/kit/controls/Button';
import { t } from '../../i18n';

/** The button goes with what it removes; the focus then stays in its section. */
export function RemoveButton({ onRemove }: { onRemove(): void }) {
  function remove({ currentTarget }: MouseEvent) {
    const section = currentTarget.closest('fieldset');
    flushSync(onRemove);
    section?.querySelector<HTMLElement>('button, select')?.focus();
  }
  return <Button onClick={remove}>{t('Retirer')}</Button>;
}
