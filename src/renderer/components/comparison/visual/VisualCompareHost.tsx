import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { pick } from '../../../window/pick';
import type { PageDialogProps } from '../../kit/whileOpen';
import { compareVisually } from './comparisonReports';
import { VisualCompareDialog } from './VisualCompareDialog';

export default function VisualCompareHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  return (
    <VisualCompareDialog
      onPick={async () => (await pick(app).pdfs(t('Document de référence')))[0]}
      onRun={(reference, options) => void compareVisually(app, reference, options)}
      onClose={onClose}
    />
  );
}
