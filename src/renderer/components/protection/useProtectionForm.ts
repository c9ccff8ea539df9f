import { useState } from 'react';
import { isWeakAlgorithm } from '../../../core/protection/plans/labels';
import type { DocumentSecurity } from '../../../core/protection/security';
import { useProtectionPlans } from '../../state/protection/protectionPlans';
import { checkedSecurity, lacksOpenPassword, type ProtectionForm, startingForm, withPlan } from './protectionForm';

interface Start {
  value: DocumentSecurity | null;
  planId: string | undefined;
  forProfile: boolean;
}

/** What the dialog for passwords knows: what stands in it, and the plan that this came from. */
export function useProtectionForm({ value, planId, forProfile }: Start) {
  const plans = useProtectionPlans().filter(({ certificates }) => !certificates);
  const [chosenId, setChosenId] = useState(planId);
  const chosen = plans.find(({ id }) => id === chosenId);
  const [form, setForm] = useState(() => startingForm(value, chosen));
  /** The stored passwords that are still to be replaced. */
  const [kept, setKept] = useState({ open: forProfile && !!form.open, owner: forProfile && !!form.owner });
  /** The field that takes the focus when it comes. */
  const [first, setFirst] = useState<'open' | 'owner'>(
    form.restrict && (!!form.open || !chosen?.openPassword) ? 'owner' : 'open',
  );
  const change = (change: Partial<ProtectionForm>) => setForm(form => ({ ...form, ...change }));

  return {
    value,
    forProfile,
    plans,
    chosen,
    form,
    kept,
    first,
    hasOpenPassword: !!form.open || lacksOpenPassword(value) || !!chosen?.openPassword,
    change,
    /** Without a change of the settings. */
    setPlan: setChosenId,
    choosePlan(id: string | undefined) {
      setChosenId(id);
      const plan = plans.find(plan => plan.id === id);
      if (!plan) return;
      const planned = withPlan(form, plan);
      setForm(forProfile && isWeakAlgorithm(planned.algorithm) ? { ...planned, algorithm: 'AES-256' } : planned);
    },
    replace(which: 'open' | 'owner') {
      setFirst(which);
      setKept({ ...kept, [which]: false });
      change({ [which]: '', [`${which}Again`]: '' });
    },
    /** Fails with a sentence on what is missing. */
    checked: () => checkedSecurity(form, chosen, value),
  };
}

export type ProtectionChoices = ReturnType<typeof useProtectionForm>;
