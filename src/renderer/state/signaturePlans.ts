import { readLook, type SignatureLook } from '../../core/signing/looks';
import { readPlan, type SignaturePlan } from '../../core/signing/plans';
import { byText } from '../../shared/byText';
import type { AppWindow } from '../window/appWindow';
import { plansChanged } from './signing';
import { storedList } from './storedList';

export const PLANS_KEY = 'ostrel.signature.plans';
export const LOOKS_KEY = 'ostrel.signature.apparences';

const plans = storedList(PLANS_KEY, readPlan);
const looks = storedList(LOOKS_KEY, readLook);

export const loadPlans = plans.load;
export const loadLooks = looks.load;

/** Fails with a sentence when the list can't be kept, as the next ones do. */
export function changePlans(app: AppWindow, change: (plans: SignaturePlan[]) => readonly SignaturePlan[]) {
  plans.change(change);
  plansChanged(app);
}

/** Adds it, or puts it in the place of the one with its id. */
export const keepPlan = (app: AppWindow, plan: SignaturePlan) =>
  changePlans(app, plans => [...plans.filter(({ id }) => id !== plan.id), plan].sort((a, b) => byText(a.name, b.name)));

export const removePlan = (app: AppWindow, removed: string) =>
  changePlans(app, plans => plans.filter(({ id }) => id !== removed));

/** Another tab may have added one meanwhile: change your own, and leave the others as they come. */
export function changeLooks(app: AppWindow, change: (looks: SignatureLook[]) => readonly SignatureLook[]) {
  looks.change(change);
  // Plans name theirs.
  plansChanged(app);
}
