import type { ProgressKind } from '../../../core/build/build';
import { t } from '../../i18n';
import type { ActionWindow } from '../../window/appWindow';

/** What the status bar says of a copy that is being made: its pages are counted, and then the standard takes as long. */
export function tellCopying(app: ActionWindow, label: string) {
  const onPage = app.track(label);
  const onStandard = app.track(() => t('Mise aux normes de la copie…'));
  return (done: number, total: number, what?: ProgressKind) =>
    what === 'standard' ? onStandard(done, total) : onPage(done, total);
}
