/*
 * Registers the template panel, the command that toggles it and the template dialog; panel and
 * dialog come through dynamic imports, and the dialog is mounted only while editedTemplate holds a
 * template.
 */
import { lazy } from 'react';
import { editedTemplate } from '../../../state/envelopes/editedTemplate';
import { togglePanel } from '../../../state/frame/panels';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const TemplateHost = lateDialog(() => import('./EnvelopeTemplateHost'));

export const envelopeTemplatesFeature: Feature = {
  commands: { toggleEnvelopes: app => togglePanel(app, 'envelopes') },
  panels: { envelopes: lazy(() => import('./EnvelopesPanel')) },
  dialogs: { envelopeTemplate: () => useSlice(editedTemplate).template && <TemplateHost /> },
};
