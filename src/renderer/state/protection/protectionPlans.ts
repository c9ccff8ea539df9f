import { BUILTIN_PROTECTION_PLANS, type ProtectionPlan, readProtectionPlan } from '../../../core/protection/plans/plan';
import { t } from '../../i18n';
import { shelf } from '../storage/shelf';

/** The user's own. */
export const {
  load: loadProtectionPlans,
  useEntries: useOwnProtectionPlans,
  change: changeProtectionPlans,
} = shelf('ostrel.protection.plans', readProtectionPlan);

const builtin = BUILTIN_PROTECTION_PLANS.map(plan => ({
  ...plan,
  name: t(plan.name),
  description: t(plan.description),
}));

export const allProtectionPlans = (): readonly ProtectionPlan[] => [...builtin, ...loadProtectionPlans()];

/** For a component, which is drawn again when the list is another. */
export const useProtectionPlans = (): readonly ProtectionPlan[] => [...builtin, ...useOwnProtectionPlans()];
