import { readLook, type SignatureLook } from '../../../core/signing/looks';
import { readPlan, type SignaturePlan } from '../../../core/signing/plans';
import { byText } from '../../../shared/byText';
import { shelf } from '../storage/shelf';

export const { load: loadPlans, useEntries: usePlans, change: changePlans } = shelf('ostrel.signature.plans', readPlan);

export const {
  load: loadLooks,
  useEntries: useLooks,
  change: changeLooks,
} = shelf('ostrel.signature.apparences', readLook);

/** Adds it, or puts it in the place of the one with its id. */
export const keepPlan = (plan: SignaturePlan) =>
  changePlans(plans => [...plans.filter(({ id }) => id !== plan.id), plan].sort((a, b) => byText(a.name, b.name)));

export const removePlan = (removed: string) => changePlans(plans => plans.filter(({ id }) => id !== removed));

/** What the user has made of the looks that he saw: one that another tab has added meanwhile stays. */
export function keepLooks(seen: readonly SignatureLook[], edited: readonly SignatureLook[]) {
  const known = new Set([...seen, ...edited].map(({ id }) => id));
  changeLooks(stored => [...edited, ...stored.filter(({ id }) => !known.has(id))]);
}
