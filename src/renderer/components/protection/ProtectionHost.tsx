/*
 * Opens the protection dialog for the current document whenever the protection state asks for it,
 * applies the result and clears the request on closing.
 */
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { protectionUi } from '../../state/protection/protectionUi';
import { useAppWindow, useSlice } from '../../window/hooks';
import { EndsSignatures } from './EndsSignatures';
import ProtectionDialog from './ProtectionDialog';
import { applySecurity } from './planActions';

export default function ProtectionHost() {
  const app = useAppWindow();
  const { dialog } = useSlice(protectionUi);
  if (!dialog) return null;
  // Read at each render without subscribing, so a change of the extras alone does not render the
  // dialog again. Certificates matter only for the note that they will be replaced.
  const { security, certificates } = app.get(documentState).extras;
  return (
    <ProtectionDialog
      value={security}
      notes={
        <>
          <EndsSignatures />
          {certificates && (
            <p className="hint">
              {t('Ce document est chiffré pour des destinataires : cette protection remplacera la leur.')}
            </p>
          )}
        </>
      }
      planId={dialog.planId}
      onApply={security => applySecurity(app, security)}
      onClose={() => app.set(protectionUi, { dialog: null })}
    />
  );
}
