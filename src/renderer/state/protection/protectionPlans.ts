import { BUILTIN_PROTECTION_PLANS, type ProtectionPlan, readProtectionPlan } from '../../../core/protection/plans/plan';
import { shelf } from '../storage/shelf';

/** The user's own. */
export const {
  load: loadProtectionPlans,
  useEntries: useOwnProtectionPlans,
  change: changeProtectionPlans,
} = shelf('ostrel.protection.plans', readProtectionPlan);

export const allProtectionPlans = (): readonly ProtectionPlan[] => [
  ...BUILTIN_PROTECTION_PLANS,
  ...loadProtectionPlans(),
];
