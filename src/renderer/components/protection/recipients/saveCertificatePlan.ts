/*
 * Stores a set of certificates as a protection plan under a given name, in place of the plans with
 * that name or after the others, and tells the caller which of the two happened.
 */
import type { CertificateProtection } from '../../../../core/pdf/encryption/certificateProtection';
import { newProtectionPlanId, type ProtectionPlan } from '../../../../core/protection/plans/plan';
import { changeProtectionPlans } from '../../../state/protection/protectionPlans';

/** In the place of the user's plan with this name, if there is one. */
export function saveCertificatePlan(name: string, description: string, certificates: CertificateProtection) {
  const { permissions, algorithm = 'AES-256' } = certificates;
  const settings: Omit<ProtectionPlan, 'id'> = {
    name,
    description,
    openPassword: false,
    restrict: true,
    permissions,
    algorithm,
    certificates,
  };
  // Case doesn't count: saving "interne" overwrites "Interne". Each plan that matches is
  // overwritten but keeps its id.
  const isNamed = (plan: ProtectionPlan) => plan.name.toLowerCase() === name.toLowerCase();
  // Set within the callback, so the result is right only if that has run before the return.
  let isReplaced = false;
  changeProtectionPlans(plans => {
    isReplaced = plans.some(isNamed);
    return isReplaced
      ? plans.map(plan => (isNamed(plan) ? { ...settings, id: plan.id } : plan))
      : [...plans, { ...settings, id: newProtectionPlanId() }];
  });
  return isReplaced ? 'replaced' : 'added';
}
