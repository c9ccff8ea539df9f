/*
 * Lets the user pick a protection plan, save the current settings as one, or delete one of their
 * own. The name and description being typed live here as a draft, while the selection and the form
 * belong to the caller. Saving and deleting run inside `attempt`, so an error thrown on the way is
 * reported in the dialog, and both end by telling the caller which plan is now selected.
 */
import { useState } from 'react';
import { newProtectionPlanId, type ProtectionPlan } from '../../../core/protection/plans/plan';
import { t } from '../../i18n';
import { changeProtectionPlans, loadProtectionPlans } from '../../state/protection/protectionPlans';
import { Button } from '../kit/controls/Button';
import { Row, Select } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';
import { onEnter } from '../kit/keys/onEnter';
import { deletePlan } from './planActions';
import type { ProtectionForm } from './protectionForm';

interface PlanChoiceProps {
  plans: readonly ProtectionPlan[];
  /**
   * Undefined stands for free settings, which are the first entry of the list.
   */
  chosen: ProtectionPlan | undefined;
  /** What a new plan keeps, but for the passwords. */
  form: ProtectionForm;
  onChoose(id: string | undefined): void;
  /** Without a change of the settings. */
  onSaved(id: string | undefined): void;
  /** Does it, and says in the dialog why it fails. */
  attempt(action: () => unknown): Promise<void>;
}

export function PlanChoice({ plans, chosen, form, onChoose, onSaved, attempt }: PlanChoiceProps) {
  // Null while the row for saving is closed. It may be given a whole plan to start from, but
  // `save` reads just the name and the description, so the other fields of that plan do not slip
  // into the new one.
  const [draft, setDraft] = useState<{ name: string; description: string } | null>(null);

  const save = () =>
    attempt(() => {
      // A name made of spaces trims to nothing and is refused like an empty one. The test on
      // `draft` also narrows its type for the lines below.
      const name = draft?.name.trim();
      if (!draft || !name) throw new Error(t('Donnez un nom au plan.'));
      const { open, restrict, permissions, algorithm } = form;
      // A plan for people is not seen here, and stays.
      const isFormer = (other: ProtectionPlan) => other.name === name && !other.certificates;
      // Templates of envelopes know it by its id.
      const id = loadProtectionPlans().find(isFormer)?.id ?? newProtectionPlanId();
      // Of the opening password only its presence is recorded: "abc" becomes true and an empty
      // field false. The password itself must not enter this object, which goes into the stored
      // plans.
      const plan = {
        id,
        name,
        description: draft.description.trim(),
        openPassword: !!open,
        restrict,
        permissions,
        algorithm,
      };
      // Works on the list handed to the callback, which hides the `plans` prop here. A plan of the
      // same name is dropped and the new one goes to the end: saving A over A, B, C gives B, C, A.
      changeProtectionPlans(plans => [...plans.filter(other => !isFormer(other)), plan]);
      // Comes after the list has changed, so that the id can be found there. The draft is closed
      // last: if a step above throws, the row stays open with what was typed.
      onSaved(id);
      setDraft(null);
    });
  const remove = (plan: ProtectionPlan) =>
    attempt(async () => {
      // The selection is cleared only if `deletePlan` answers with a truthy value; otherwise the
      // plan stays chosen.
      if (await deletePlan(plan.id)) onSaved(undefined);
    });
  // Gives null while there is no draft. Enter in either field saves, just like the button.
  const text = (field: 'name' | 'description', placeholder: string) =>
    draft && (
      <input
        type="text"
        // biome-ignore lint/a11y/noAutofocus: the user has asked to type here
        autoFocus={field === 'name'}
        aria-label={placeholder}
        placeholder={placeholder}
        value={draft[field]}
        onChange={({ target }) => setDraft({ ...draft, [field]: target.value })}
        onKeyDown={onEnter(save)}
      />
    );

  // The draft starts from the chosen plan if it is one of the user's own, so that saving under the
  // same name updates it. A built-in plan or free settings start from empty fields.
  return (
    <Section icon="file" title={t('Plan')}>
      <Row>
        <Select
          aria-label={t('Plan')}
          title={chosen?.description || undefined}
          value={chosen?.id}
          options={[
            { value: undefined, label: t('(réglages libres)') },
            ...plans.map(({ id, name, builtin }) => ({ value: id, label: builtin ? name : name + t(' (du poste)') })),
          ]}
          onChange={onChoose}
        />
        <Button
          title={t('Garder ces réglages (sans les mots de passe) pour les réappliquer d’un clic')}
          onClick={() => setDraft(chosen && !chosen.builtin ? chosen : { name: '', description: '' })}
        >
          {t('Enregistrer comme plan…')}
        </Button>
        {chosen && !chosen.builtin && <Button onClick={() => remove(chosen)}>{t('Supprimer le plan')}</Button>}
      </Row>
      {chosen?.description && <p className="hint">{chosen.description}</p>}
      {draft && (
        <Row className="protection-passwords">
          {text('name', t('Nom du plan'))}
          {text('description', t('Description (facultative)'))}
          <Button kind="primary" onClick={save}>
            {t('Enregistrer')}
          </Button>
          <Button onClick={() => setDraft(null)}>{t('Annuler')}</Button>
        </Row>
      )}
    </Section>
  );
}
