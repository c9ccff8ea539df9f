import { copyPlan, newProtectionPlanId } from '../../../core/protection/plans/plan';
import type { DocumentSecurity } from '../../../core/protection/security';
import { t } from '../../i18n';
import { changedProtection } from '../../state/document/protection';
import { setNotice, setStatus } from '../../state/frame/status';
import { allProtectionPlans, changeProtectionPlans, loadProtectionPlans } from '../../state/protection/protectionPlans';
import { openProtection } from '../../state/protection/protectionUi';
import type { AppWindow } from '../../window/appWindow';
import { askConfirm } from '../kit/dialogs/prompts';
import { hasAllRights } from './recipients/describe';

/** Another tab may have removed it. */
const planOf = (id: string) => allProtectionPlans().find(plan => plan.id === id);

/** A plan for people protects at once; another one asks for the passwords. */
export function applyProtectionPlan(app: AppWindow, id: string) {
  const plan = planOf(id);
  if (!plan) return;
  const { name, certificates } = plan;
  const command = certificates ? 'protectCertificates' : 'protect';
  // The command says why it can't be run.
  if (!app.enabled(command)) return app.command(command);
  if (!certificates) return openProtection(app, { planId: id });
  app.doc.updateExtras(extras => ({ ...extras, certificates, security: null }));
  const { recipients, scope } = certificates;
  const said = t('Plan « {name} » appliqué : chiffrement par certificat à l’enregistrement ({n} destinataire(s)).', {
    name,
    n: recipients.length,
  });
  if (scope === 'attachments' || recipients.some(hasAllRights)) setStatus(app, said);
  else
    setNotice(
      app,
      `${said} ${t('Si vous n’en êtes pas, vous ne pourrez plus ouvrir le document une fois qu’il sera fermé.')}`,
    );
}

export function applySecurity(app: AppWindow, security: DocumentSecurity | null) {
  app.doc.updateExtras(extras => (security ? { ...extras, security, certificates: null } : { ...extras, security }));
  setStatus(app, security ? changedProtection(app) : t('Protection retirée.'));
}

export function removeProtection(app: AppWindow) {
  app.doc.updateExtras(extras => ({ ...extras, security: null, certificates: null }));
  setStatus(app, changedProtection(app));
}

export const copyProtectionPlan = (app: AppWindow, id: string) =>
  app.run(t('copie du plan de protection'), async app => {
    const plan = planOf(id);
    if (!plan) return;
    const copy = copyPlan(plan, newProtectionPlanId(), allProtectionPlans());
    changeProtectionPlans(plans => [...plans, copy]);
    const text = t('Plan « {name} » créé : modifiez-le dans Protection › Mot de passe (ou Certificats).', {
      name: copy.name,
    });
    setStatus(app, text);
  });

/** Asks first, and answers whether it is gone. Fails with a sentence when the others can't be kept. */
export async function deletePlan(id: string): Promise<boolean> {
  const plan = loadProtectionPlans().find(plan => plan.id === id);
  if (!plan) return false;
  const agrees = await askConfirm({
    title: t('Supprimer le plan'),
    message: t('Supprimer le plan « {name} » ?', { name: plan.name }),
    confirm: t('Supprimer'),
  });
  if (agrees) changeProtectionPlans(plans => plans.filter(plan => plan.id !== id));
  return agrees;
}
