/*
 * Offers two commands that open the envelope dialog, one of them as a portfolio, and renders its
 * host while the slice's `open` is set.
 */
import { envelopeDialog, openEnvelope } from '../../../state/envelopes/envelopeDialog';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const EnvelopeHost = lateDialog(() => import('./EnvelopeHost'));

function Envelope() {
  const start = useSlice(envelopeDialog, ui => ui.open);
  // Another start gives another key, so React mounts the host afresh instead of keeping its state.
  return start && <EnvelopeHost key={JSON.stringify(start)} start={start} />;
}

export const envelopeFeature: Feature = {
  commands: {
    secureEnvelope: app => openEnvelope(app),
    portfolio: app => openEnvelope(app, { portfolio: true }),
  },
  dialogs: { envelope: Envelope },
};
