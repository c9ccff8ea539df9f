import { useEffect, useRef } from 'react';
import type { SignaturePlan } from '../../../../core/signing/plans';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Field, Row, Select } from '../../kit/fields';
import { focusedElement } from '../../kit/focus';
import { onEnter } from '../../kit/onEnter';
import { Section } from '../../kit/Section';

/** The name under which the present choices are to be kept. */
export interface PlanDraft {
  name: string;
  description: string;
}

interface PlanSectionProps {
  plans: readonly SignaturePlan[];
  chosen: SignaturePlan | undefined;
  draft: PlanDraft | null;
  hasZone: boolean;
  onChoose(plan: SignaturePlan | undefined): void;
  onDraft(draft: PlanDraft | null): void;
  onSave(): void;
  onRemove(plan: SignaturePlan): void;
}

const labelOf = ({ name, certify, visible }: SignaturePlan) =>
  `${name}${certify ? t(' (certification)') : ''}${visible ? '' : t(' (invisible)')}`;

export function PlanSection({ plans, chosen, draft, hasZone, onChoose, onDraft, onSave, onRemove }: PlanSectionProps) {
  const list = useRef<HTMLSelectElement>(null);
  const wasDrafting = useRef(false);
  useEffect(() => {
    // The fields for its name have gone, and the focus with them.
    if (wasDrafting.current && !focusedElement()) list.current?.focus();
    wasDrafting.current = !!draft;
  }, [draft]);
  const none = plans.length ? t('Aucun (réglages ci-dessous)') : t('Aucun plan enregistré');
  return (
    <Section title={t('Plan de signature')}>
      <Row className="signature-line">
        <Select
          ref={list}
          aria-label={t('Plan de signature')}
          value={chosen}
          options={[{ value: undefined, label: none }, ...plans.map(plan => ({ value: plan, label: labelOf(plan) }))]}
          onChange={onChoose}
        />
        {!draft && (
          <Button onClick={() => onDraft({ name: chosen?.name ?? '', description: chosen?.description ?? '' })}>
            {t('Enregistrer comme plan…')}
          </Button>
        )}
      </Row>
      {chosen?.description && <p className="hint">{chosen.description}</p>}
      {!draft && chosen && <Button onClick={() => onRemove(chosen)}>{t('Supprimer le plan')}</Button>}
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
              onKeyDown={onEnter(onSave)}
            />
          </Field>
          <Field label={t('Description')}>
            <input
              type="text"
              placeholder={t('Ex. Clé du maire, visible en bas à droite')}
              value={draft.description}
              onChange={({ target }) => onDraft({ ...draft, description: target.value })}
              onKeyDown={onEnter(onSave)}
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
            <Button disabled={!draft.name.trim()} onClick={onSave}>
              {t('Enregistrer le plan')}
            </Button>
          </Row>
        </>
      )}
    </Section>
  );
}
