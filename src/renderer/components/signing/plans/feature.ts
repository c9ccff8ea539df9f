import { lazy } from 'react';
import { loadPlans, PLANS_KEY } from '../../../state/signaturePlans';
import { openDigitalSign, plansChanged } from '../../../state/signing';
import type { Feature } from '../../../window/feature';
import { derive } from '../../../window/slices';

export const signPlansFeature: Feature = {
  panels: { signPlans: lazy(() => import('./SignPlansPanel')) },
  ribbon: derive(
    app => [app],
    app => ({
      signaturePlans: () => loadPlans().map(({ id, name, certify }) => ({ id, name, certify: certify > 0 })),
      signWithPlan: (planId: string) => app.enabled('digitalSign') && openDigitalSign(app, { planId }),
    }),
  ),
  start(app) {
    const followOtherTabs = ({ key }: StorageEvent) => key === PLANS_KEY && plansChanged(app);
    addEventListener('storage', followOtherTabs);
    return () => removeEventListener('storage', followOtherTabs);
  },
};
