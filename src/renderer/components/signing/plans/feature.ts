import { lazy } from 'react';
import { loadPlans } from '../../../state/signing/signaturePlans';
import { openDigitalSign } from '../../../state/signing/signing';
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
};
