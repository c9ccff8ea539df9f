/*
 * Hands the level chosen in the dialog to the PDF/A save. Choosing clears `levelChoice` first,
 * just as closing does, and then starts the save without waiting for its end.
 */
import type { PdfALevel } from '../../../../core/metadata/standard';
import { standardsUi } from '../../../state/standards/standardsUi';
import { useAppWindow } from '../../../window/hooks';
import { PdfALevelDialog } from './PdfALevelDialog';
import { savePdfA } from './savePdfA';

export default function PdfALevelHost({ hasAttachments }: { hasAttachments: boolean }) {
  const app = useAppWindow();
  const close = () => app.set(standardsUi, { levelChoice: null });
  function choose(level: PdfALevel) {
    close();
    void savePdfA(app, level);
  }
  return <PdfALevelDialog hasAttachments={hasAttachments} onChoose={choose} onClose={close} />;
}
