/*
 * Connects the template dialog to the state of the window: the template comes from editedTemplate,
 * and saving goes through saveTemplate. Closing sets the template back to null, after which
 * nothing is rendered.
 */
import { documentState } from '../../../state/document/document';
import { mayCopy } from '../../../state/document/protection';
import { editedTemplate } from '../../../state/envelopes/editedTemplate';
import { allProtectionPlans } from '../../../state/protection/protectionPlans';
import { loadPlans } from '../../../state/signing/signaturePlans';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { pageShown, pickBackground } from './backgrounds';
import { EnvelopeTemplateDialog } from './EnvelopeTemplateDialog';
import { saveTemplate } from './templateActions';

/** The dialog, for the template that is edited. */
export default function EnvelopeTemplateHost() {
  const app = useAppWindow();
  const { template } = useSlice(editedTemplate);
  // The selector gives a boolean, so this follows whether there are pages, not which ones. Without
  // pages, currentPage is undefined instead of a function that would find none.
  const hasPages = useSlice(documentState, ({ pages }) => pages.length > 0);
  if (!template) return null;
  return (
    <EnvelopeTemplateDialog
      value={template}
      protectionPlans={allProtectionPlans()}
      signaturePlans={loadPlans()}
      currentPage={hasPages ? async app => (mayCopy(app) ? pageShown(app) : undefined) : undefined}
      pickBackground={pickBackground}
      onSave={template => saveTemplate(app, template)}
      onClose={() => app.set(editedTemplate, { template: null })}
    />
  );
}
