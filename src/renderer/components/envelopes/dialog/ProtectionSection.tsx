/*
 * Lets the user decide how the envelope is encrypted: with passwords, or with a protection plan
 * that is dragged in or clicked. Plan, passwords and scope live in the caller's form, and each
 * edit goes up as a partial form; the only state here is whether a plan is being dragged over the
 * target. A plan with certificates replaces the password fields, since its recipients open the
 * envelope with their own certificates. Which passwords are asked for otherwise is decided by
 * needsPassword and needsRightsPassword from the whole form.
 */
import { type DragEvent, useState } from 'react';
import { usedAlgorithm } from '../../../../core/pdf/encryption/passwordBytes';
import type { ProtectionPlan } from '../../../../core/protection/plans/plan';
import { t } from '../../../i18n';
import { classes } from '../../kit/classes';
import { Button, IconButton } from '../../kit/controls/Button';
import { Row, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { PLAN_DRAG } from '../../protection/planDrops';
import { type EnvelopeForm, needsPassword, needsRightsPassword } from './envelopeForm';

interface ProtectionSectionProps {
  title: string;
  form: EnvelopeForm;
  plans: readonly ProtectionPlan[];
  onChange(change: Partial<EnvelopeForm>): void;
}

/**
 * Removing a plan sends { plan: undefined }: the key is present, so a merge clears the plan, which
 * an empty object would not do. Passwords already typed are not cleared when a plan with
 * certificates hides their fields.
 */
export function ProtectionSection({ title, form, plans, onChange }: ProtectionSectionProps) {
  const { plan } = form;
  return (
    <Section icon="lock" title={title}>
      {plan?.certificates ? (
        <p className="hint">
          {t('Chiffrée pour {n} destinataire(s) : chacun l’ouvre avec son certificat, sans mot de passe.', {
            n: plan.certificates.recipients.length,
          })}
        </p>
      ) : (
        <Passwords form={form} onChange={onChange} />
      )}
      {plans.length > 0 && <PlanChoice plan={plan} plans={plans} onChoose={plan => onChange({ plan })} />}
    </Section>
  );
}

/**
 * Undefined stands for no plan, both as the current choice and as the answer.
 */
interface PlanChoiceProps {
  plan: ProtectionPlan | undefined;
  plans: readonly ProtectionPlan[];
  onChoose(plan: ProtectionPlan | undefined): void;
}

/**
 * Two ways lead to onChoose. A drop chooses the plan it carries, even if it is the current one,
 * while a click on the current plan takes it away again.
 */
function PlanChoice({ plan, plans, onChoose }: PlanChoiceProps) {
  const [isTarget, setTarget] = useState(false);
  // Looks at the types and not at the data, because browsers hide the data of a drag until it is
  // dropped.
  const isPlan = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes(PLAN_DRAG);
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the buttons below choose a plan too */}
      <div
        className={classes('envelope-plan', isTarget && 'drop-target')}
        onDragOver={drag => {
          // Other drags, such as files, pass through untouched and don't light up the target.
          if (!isPlan(drag)) return;
          // Without this the browser refuses the drop, and onDrop would not run.
          drag.preventDefault();
          setTarget(true);
        }}
        onDragLeave={() => setTarget(false)}
        onDrop={drop => {
          if (!isPlan(drop)) return;
          drop.preventDefault();
          // A drop is not followed by a dragleave, so the highlight has to be put out here too.
          setTarget(false);
          // The drag carries an id only. If no plan in the list has it, the current choice stays.
          const dropped = plans.find(({ id }) => id === drop.dataTransfer.getData(PLAN_DRAG));
          if (dropped) onChoose(dropped);
        }}
      >
        {plan ? (
          <>
            <span>
              {t('Plan de protection :')} <strong>{plan.name}</strong>
            </span>
            <IconButton icon="dismiss" label={t('Retirer le plan')} onClick={() => onChoose(undefined)} />
          </>
        ) : (
          <span className="hint">
            {t(
              'Glissez un plan de protection ici (ou cliquez sur un plan) ; sans plan : mot de passe d’ouverture, AES 256 bits.',
            )}
          </span>
        )}
      </div>
      <Row>
        {plans.map(each => (
          <Button
            key={each.id}
            title={each.description}
            aria-pressed={each.id === plan?.id}
            draggable
            onDragStart={({ dataTransfer }) => {
              // The type is what isPlan recognises during the drag, the id what the drop looks up.
              dataTransfer.setData(PLAN_DRAG, each.id);
              dataTransfer.effectAllowed = 'copy';
            }}
            onClick={() => onChoose(each.id === plan?.id ? undefined : each)}
          >
            {each.name}
          </Button>
        ))}
      </Row>
    </>
  );
}

/**
 * The confirmation is only collected here; it is not compared with the password. The text about
 * encryption also appears when the password is optional, as soon as one has been typed.
 */
function Passwords({ form, onChange }: Pick<ProtectionSectionProps, 'form' | 'onChange'>) {
  const { kind, plan, password, confirmation, rightsPassword, scope } = form;
  const isNeeded = needsPassword(form);
  // Without a plan the algorithm asked for is AES-256; the scope has a say in the one really used.
  // A result of 'AES-256' is shown as 'AES 256 bits'.
  const algo = `${usedAlgorithm({ algorithm: plan?.algorithm ?? 'AES-256', scope }).replace('-', ' ')} bits`;
  // A plain function that returns an input, not a component. A component declared in here would be
  // a new type at every render, so React would remount the input and the focus would be lost at
  // each character.
  const field = (label: string, value: string, change: (typed: string) => void) => (
    <input
      type="password"
      autoComplete="new-password"
      aria-label={label}
      placeholder={label}
      value={value}
      onChange={({ target }) => change(target.value)}
    />
  );
  return (
    <>
      <div className="envelope-passwords">
        {field(
          isNeeded ? t('Mot de passe d’ouverture') : t('Mot de passe d’ouverture (facultatif)'),
          password,
          password => onChange({ password }),
        )}
        {field(t('Confirmation'), confirmation, confirmation => onChange({ confirmation }))}
      </div>
      <Select
        label={t('Chiffrer')}
        value={scope}
        options={[
          {
            value: 'all' as const,
            label:
              kind === 'portfolio'
                ? t('tout le porte-documents (couverture et fichiers)')
                : t('toute l’enveloppe (couverture et pièces)'),
          },
          {
            value: 'attachments' as const,
            label: t('seulement les pièces jointes (couverture lisible sans mot de passe)'),
          },
        ]}
        onChange={scope => onChange({ scope })}
      />
      {needsRightsPassword(form) && (
        <>
          {field(t('Mot de passe des droits'), rightsPassword, rightsPassword => onChange({ rightsPassword }))}
          <p className="hint">{t('Il lève les limites que fixe le plan : ne le donnez pas aux destinataires.')}</p>
        </>
      )}
      {(isNeeded || password) && (
        <p className="hint">
          {scope === 'attachments'
            ? t(
                'Chiffrement {algo} des pièces jointes seules : la couverture s’ouvre sans mot de passe, chaque pièce le demande à son ouverture.',
                { algo },
              )
            : t('Chiffrement {algo} : sans le mot de passe, ni la couverture ni les pièces ne peuvent être lues.', {
                algo,
              })}
        </p>
      )}
    </>
  );
}
