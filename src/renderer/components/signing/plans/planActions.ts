import { copyName } from '../../../../core/protection/copyName';
import { newPlanId, type SignaturePlan } from '../../../../core/signing/plans';
import { t } from '../../../i18n';
import { setStatus } from '../../../state/frame/status';
import { keepPlan, loadPlans, removePlan } from '../../../state/signing/signaturePlans';
import { openDigitalSign } from '../../../state/signing/signing';
import { endZonePick, pickZone, type ZoneChoice, zonePick } from '../../../state/viewer/zonePick';
import type { AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';

/** The type of what is dragged: the id of a plan. */
export const SIGN_PLAN_DRAG = 'application/x-ostrel-signature-plan';

/** Another tab may have removed it. */
const planOf = (id: string) => loadPlans().find(plan => plan.id === id);

const NO_SIZE = { width: 0, height: 0 };

async function place(app: AppWindow, plan: SignaturePlan, choice: Pick<ZoneChoice, 'hint' | 'by' | 'plan'>) {
  const { id, visible, width, height } = plan;
  const clickSize = visible ? { width, height } : NO_SIZE;
  const zone = await pickZone(app, { ...choice, tooltip: t('Placez la signature'), clickSize });
  if (zone) openDigitalSign(app, visible ? { planId: id, zone } : { planId: id });
}

/** A visible signature first gets its place on a page. */
export function applyPlan(app: AppWindow, id: string) {
  const plan = planOf(id);
  if (!plan || !app.enabled('digitalSign')) return;
  if (!plan.visible) return openDigitalSign(app, { planId: id });
  const hint = t(
    'Double-cliquez sur la page à l’endroit de la signature « {name} », ou tracez-y un rectangle (Échap pour annuler).',
    { name: plan.name },
  );
  void place(app, plan, { hint, by: 'doubleClick', plan: id });
}

/** For as long as a plan is dragged, the pages take it. */
export function dragPlan(app: AppWindow, id: string) {
  const plan = planOf(id);
  if (!plan) return;
  const hint = t('Déposez la signature « {name} » à sa place sur la page.', { name: plan.name });
  void place(app, plan, { hint, by: 'drop' });
}

export const createPlan = (app: AppWindow) => openDigitalSign(app, { editPlan: true });
export const editPlan = (app: AppWindow, planId: string) => openDigitalSign(app, { planId, editPlan: true });

export const copyPlan = (app: AppWindow, id: string) =>
  app.run(t('copie du plan de signature'), async app => {
    const plans = loadPlans();
    const plan = plans.find(plan => plan.id === id);
    if (!plan) return;
    const names = plans.map(({ name }) => name);
    const copy = { ...plan, id: newPlanId(), name: copyName(plan.name, names) };
    keepPlan(copy);
    setStatus(app, t('Plan « {name} » créé : modifiez-le par un clic droit, Modifier le plan.', { name: copy.name }));
  });

/** Asks first. Fails with a sentence when the others can't be kept. */
export async function deletePlan(app: AppWindow, id: string) {
  const plan = planOf(id);
  if (!plan) return;
  const agrees = await askConfirm({
    title: t('Supprimer le plan de signature'),
    message: t('Supprimer le plan de signature « {name} » ?', { name: plan.name }),
    confirm: t('Supprimer'),
  });
  if (!agrees) return;
  if (app.get(zonePick).picking?.plan === id) endZonePick(app);
  removePlan(id);
}
