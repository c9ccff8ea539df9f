import { lazy } from 'react';
import { documentState } from '../../state/document/document';
import { rightsDialog } from '../../state/document/protection';
import { passwordState } from '../../state/files/passwordPrompt';
import { openProtection, protectionUi } from '../../state/protection/protectionUi';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { derive } from '../../window/slices';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { followDroppedPlans, planActions } from './planDrops';

const PasswordHost = lateDialog(() => import('./PasswordHost'));
const RightsHost = lateDialog(() => import('./RightsHost'));
const ProtectionHost = lateDialog(() => import('./ProtectionHost'));

export const protectionFeature: Feature = {
  commands: {
    protect: app => openProtection(app),
    removeProtection: async app => (await planActions()).removeProtection(app),
    unlockRights: app =>
      app.set(rightsDialog, { source: app.get(documentState).sources.find(source => source.rights) ?? null }),
  },
  dialogs: {
    password: () => useSlice(passwordState).prompt && <PasswordHost />,
    rights: () => useSlice(rightsDialog).source && <RightsHost />,
    protection: () => useSlice(protectionUi).dialog && <ProtectionHost />,
  },
  panels: { protection: lazy(() => import('./ProtectionPanel')) },
  ribbon: derive(
    app => [app],
    app => ({
      protectionPlans: async () => (await import('../../state/protection/protectionPlans')).allProtectionPlans(),
      protectWithPlan: async (id: string) => (await planActions()).applyProtectionPlan(app, id),
    }),
  ),
  start: followDroppedPlans,
};
