import { BUILTIN_PROTECTION_PLANS, type ProtectionPlan, readProtectionPlan } from '../../../core/protection/plans/plan';
import { t } from '../../i18n';
import { shelf } from '../storage/shelf';

/** The user's own. */
export const {
  load: loadProtectionPlans,
  useEntries: useOwnProtectionPlans,
  change: changeProtectionPlans,
} = shelf('ostrel.protection.plans', readProtectionPlan, plans => [
  ...new Map(plans.map(plan => [plan.id, plan])).values(),
]);

export const builtinPlans: readonly ProtectionPlan[] = BUILTIN_PROTECTION_PLANS.map(plan => ({
  ...plan,
  name: t(plan.name),
  description: t(plan.description),
}));

export const allProtectionPlans = (): readonly ProtectionPlan[] => [...builtinPlans, ...loadProtectionPlans()];

/** For a component, which is drawn again when the list is another. */
export const useProtectionPlans = (): readonly ProtectionPlan[] => [...builtinPlans, ...useOwnProtectionPlans()];
