import { readPlan, type SignaturePlan } from '../../../core/signing/plans';
import { byText } from '../../../shared/byText';
import { shelf } from '../storage/shelf';

export const { load: loadPlans, useEntries: usePlans, change: changePlans } = shelf('ostrel.signature.plans', readPlan);

/** Adds it, or puts it in the place of the one with its id. */
export const keepPlan = (plan: SignaturePlan) =>
  changePlans(plans => [...plans.filter(({ id }) => id !== plan.id), plan].sort((a, b) => byText(a.name, b.name)));

export const removePlan = (removed: string) => changePlans(plans => plans.filter(({ id }) => id !== removed));
