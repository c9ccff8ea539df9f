import './SignPlansPanel.css';
import { type DragEvent, useId, useState } from 'react';
import { planGroups, planSize, planSummary } from '../../../../core/signing/describePlan';
import type { SignaturePlan } from '../../../../core/signing/plans';
import { t } from '../../../i18n';
import { documentState, followNotice } from '../../../state/document/document';
import { PROTECTED_NOTICE } from '../../../state/document/protection';
import { useLooks } from '../../../state/signing/signatureLooks';
import { usePlans } from '../../../state/signing/signaturePlans';
import { endZonePick, zonePick } from '../../../state/viewer/zonePick';
import type { AppWindow } from '../../../window/appWindow';
import { conditions } from '../../../window/conditions';
import { useAppWindow, useCommand, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { Button, IconButton } from '../../kit/controls/Button';
import { Heading } from '../../kit/dialogs/Section';
import { ContextMenu } from '../../kit/menus/Menu';
import { PanelTitle } from '../../kit/PanelTitle';
import { useMeasureUnit } from '../../kit/useMeasureUnit';
import { applyPlan, copyPlan, createPlan, deletePlan, dragPlan, editPlan, SIGN_PLAN_DRAG } from './planActions';

/** What can be done with plans, or why nothing can be signed. */
function hintOf({ get }: AppWindow) {
  const { pages, encrypted } = get(conditions);
  if (get(documentState).following) return followNotice;
  if (!pages) return t('Ouvrez un document pour le signer ou le certifier avec un plan.');
  if (encrypted) return PROTECTED_NOTICE;
  return t(
    'Glissez un plan sur la page, ou double-cliquez dessus puis double-cliquez sur la page à l’endroit de la signature.',
  );
}

const removePlan = (app: AppWindow, id: string) =>
  app.run(t('suppression du plan de signature'), app => deletePlan(app, id));

export default function SignPlansPanel() {
  const app = useAppWindow();
  const { enabled } = useCommand('digitalSign');
  const hint = useSlice(conditions, () => hintOf(app));
  const [unfolded, setUnfolded] = useState<string | null>(null);
  const [menu, setMenu] = useState<{ x: number; y: number; id: string } | null>(null);
  const { sign, certify } = planGroups(usePlans());

  const list = (title: string, plans: readonly SignaturePlan[], none: string) => (
    <section>
      <Heading icon="pen">{title}</Heading>
      {plans.length === 0 && <p className="hint">{none}</p>}
      <ul>
        {plans.map(plan => (
          <PlanRow
            key={plan.id}
            plan={plan}
            enabled={enabled}
            unfolded={plan.id === unfolded}
            onFold={() => setUnfolded(plan.id === unfolded ? null : plan.id)}
            onMenu={at => setMenu({ ...at, id: plan.id })}
          />
        ))}
      </ul>
    </section>
  );
  return (
    <div className="sign-plans">
      <PanelTitle>{t('Signature et certification')}</PanelTitle>
      <div>
        <p className="hint">{hint}</p>
        <Button
          disabled={!enabled}
          title={t('Régler une signature dans la boîte Signature numérique, puis l’enregistrer comme plan')}
          onClick={() => createPlan(app)}
        >
          {t('Créer un plan…')}
        </Button>
        {list(t('Signer le document'), sign, t('Aucun plan de signature.'))}
        {list(t('Certifier le document'), certify, t('Aucun plan de certification.'))}
      </div>
      {menu && (
        <ContextMenu
          {...menu}
          items={[
            enabled && { label: t('Appliquer le plan'), onClick: () => applyPlan(app, menu.id) },
            { label: t('Afficher le plan'), onClick: () => setUnfolded(menu.id) },
            enabled && { label: t('Modifier le plan…'), onClick: () => editPlan(app, menu.id) },
            { label: t('Copier le plan'), onClick: () => copyPlan(app, menu.id) },
            { label: t('Supprimer le plan'), onClick: () => removePlan(app, menu.id) },
            enabled && { label: t('Créer un plan…'), onClick: () => createPlan(app) },
          ]}
          onClose={() => setMenu(null)}
        />
      )}
    </div>
  );
}

interface PlanRowProps {
  plan: SignaturePlan;
  enabled: boolean;
  unfolded: boolean;
  onFold(): void;
  onMenu(at: { x: number; y: number }): void;
}

function PlanRow({ plan, enabled, unfolded, onFold, onMenu }: PlanRowProps) {
  const app = useAppWindow();
  const { id, name, description, visible, width, height } = plan;
  const unit = useMeasureUnit();
  const isPlacing = useSlice(zonePick, ({ picking }) => picking?.plan === id);
  const apply = () => applyPlan(app, id);
  const nameId = useId();

  function startDrag({ dataTransfer, currentTarget }: DragEvent) {
    dataTransfer.setData(SIGN_PLAN_DRAG, id);
    dataTransfer.effectAllowed = 'copy';
    // The whole line would hide the place on the page.
    if (currentTarget.firstElementChild) dataTransfer.setDragImage(currentTarget.firstElementChild, 0, 0);
    // A change of the page while the drag begins would end it.
    setTimeout(() => dragPlan(app, id));
  }
  return (
    <li
      className={classes('sign-plan', isPlacing && 'placing')}
      title={description || undefined}
      draggable={enabled}
      onDragStart={startDrag}
      onDragEnd={() => endZonePick(app)}
      onDoubleClick={() => enabled && apply()}
      onContextMenu={click => {
        click.preventDefault();
        onMenu({ x: click.clientX, y: click.clientY });
      }}
    >
      <p id={nameId}>
        {name}
        <span className="hint">
          {' · '}
          {visible ? t('visible, {size}', { size: planSize(width, height, unit) }) : t('invisible')}
        </span>
      </p>
      <Button disabled={!enabled} aria-describedby={nameId} onClick={apply}>
        {t('Appliquer')}
      </Button>
      <IconButton
        icon={unfolded ? 'chevronUp' : 'chevronDown'}
        label={t('Afficher les réglages du plan')}
        aria-expanded={unfolded}
        aria-describedby={nameId}
        onClick={onFold}
      />
      {isPlacing && (
        <p className="hint">
          {t('Double-cliquez sur la page à l’endroit de la signature, ou tracez-y un rectangle (Échap pour annuler).')}
        </p>
      )}
      {unfolded && <PlanDetails plan={plan} />}
    </li>
  );
}

function PlanDetails({ plan }: { plan: SignaturePlan }) {
  const unit = useMeasureUnit();
  const look = useLooks().find(({ id }) => id === plan.lookId);
  return (
    <ul>
      {plan.description && <li>{plan.description}</li>}
      {planSummary(plan, unit, look?.name).map(line => (
        <li key={line}>{line}</li>
      ))}
    </ul>
  );
}
