import { useEffect, useRef } from 'react';
import { newPlanId, type SignaturePlan } from '../../../../core/signing/plans';
import { t } from '../../../i18n';
import { keepPlan, usePlans } from '../../../state/signing/signaturePlans';
import type { SigningStart } from '../../../state/signing/signing';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Field, Row, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { focusedElement } from '../../kit/keys/focus';
import { onEnter } from '../../kit/keys/onEnter';
import { deletePlan } from '../plans/planActions';
import type { PlanSettings } from './signatureForm';

/** The name under which the present choices are to be kept. */
export type PlanDraft = Pick<SignaturePlan, 'name' | 'description'>;

export const draftOf = (plan: SignaturePlan | undefined): PlanDraft => ({
  name: plan?.name ?? '',
  description: plan?.description ?? '',
});

interface PlanSectionProps {
  start: SigningStart;
  chosen: SignaturePlan | undefined;
  /** What a plan keeps of the present choices. */
  settings: PlanSettings;
  draft: PlanDraft | null;
  hasZone: boolean;
  onChoose(plan: SignaturePlan | undefined): void;
  onDraft(draft: PlanDraft | null): void;
  /** Without a change of the choices. */
  onSaved(planId: string): void;
  /** Does it, and says in the dialog why it fails. */
  attempt(action: () => unknown): Promise<void>;
}

const labelOf = ({ name, certify, visible }: SignaturePlan) =>
  `${name}${certify ? t(' (certification)') : ''}${visible ? '' : t(' (invisible)')}`;

export function PlanSection(props: PlanSectionProps) {
  const { start, chosen, settings, draft, hasZone, onChoose, onDraft, onSaved, attempt } = props;
  const app = useAppWindow();
  const plans = usePlans();
  const list = useRef<HTMLSelectElement>(null);
  const wasDrafting = useRef(false);
  useEffect(() => {
    // The fields for its name have gone, and the focus with them.
    if (wasDrafting.current && !focusedElement()) list.current?.focus();
    wasDrafting.current = !!draft;
  }, [draft]);

  const save = () =>
    attempt(() => {
      const name = draft?.name.trim();
      if (!draft || !name) return;
      const isEdited = !!start.editPlan && start.planId === chosen?.id;
      const id = chosen && (isEdited || chosen.name === name) ? chosen.id : newPlanId();
      keepPlan({ ...settings, id, name, description: draft.description.trim() });
      onSaved(id);
      onDraft(null);
    });

  const none = plans.length ? t('Aucun (réglages ci-dessous)') : t('Aucun plan enregistré');
  return (
    <Section icon="pen" title={t('Plan de signature')}>
      <Select
        ref={list}
        aria-label={t('Plan de signature')}
        value={chosen?.id}
        options={[{ value: undefined, label: none }, ...plans.map(plan => ({ value: plan.id, label: labelOf(plan) }))]}
        onChange={chosen => onChoose(plans.find(({ id }) => id === chosen))}
      />
      {chosen?.description && <p className="hint">{chosen.description}</p>}
      {!draft && (
        <Row>
          <Button onClick={() => onDraft(draftOf(chosen))}>{t('Enregistrer comme plan…')}</Button>
          {chosen && (
            <Button onClick={() => attempt(() => deletePlan(app, chosen.id))}>{t('Supprimer le plan')}</Button>
          )}
        </Row>
      )}
      {draft && (
        <>
          <Field label={t('Nom du plan')}>
            <input
              type="text"
              // biome-ignore lint/a11y/noAutofocus: the user has asked to type here
              autoFocus
              placeholder={t('Ex. Arrêtés du maire')}
              value={draft.name}
              onChange={({ target }) => onDraft({ ...draft, name: target.value })}
              onKeyDown={onEnter(save)}
            />
          </Field>
          <Field label={t('Description')}>
            <input
              type="text"
              placeholder={t('Ex. Clé du maire, visible en bas à droite')}
              value={draft.description}
              onChange={({ target }) => onDraft({ ...draft, description: target.value })}
              onKeyDown={onEnter(save)}
            />
          </Field>
          <p className="hint">
            {hasZone
              ? t(
                  'Le plan garde le certificat (de Windows), le motif, le lieu, le contact, l’apparence, le type de signature et la taille de la zone tracée.',
                )
              : t(
                  'Le plan garde le certificat (de Windows), le motif, le lieu, le contact, l’apparence, le type de signature et la taille de la zone.',
                )}
          </p>
          <Row>
            <Button onClick={() => onDraft(null)}>{t('Ne pas enregistrer')}</Button>
            <Button disabled={!draft.name.trim()} onClick={save}>
              {t('Enregistrer le plan')}
            </Button>
          </Row>
        </>
      )}
    </Section>
  );
}
