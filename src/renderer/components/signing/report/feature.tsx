import { lazy } from 'react';
import { signatureReports } from '../../../state/signatureReports';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';

const hosts = () => import('./hosts');
const Panel = lazy(async () => ({ default: (await hosts()).SignaturesPanelHost }));
const Dialog = lazy(async () => ({ default: (await hosts()).SignatureReportsHost }));

export const signatureReportsFeature: Feature = {
  commands: { verifySignatures: async app => (await import('./checkSignatures')).verifySignatures(app) },
  dialogs: { signatureReports: () => useSlice(signatureReports, ({ dialog }) => !!dialog) && <Dialog /> },
  panels: { signatures: Panel },
};
