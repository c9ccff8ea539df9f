import { lazy } from 'react';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { rightsDialog } from '../../state/document/protection';
import { answerPassword, passwordState } from '../../state/files/passwordPrompt';
import { setStatus } from '../../state/frame/status';
import { allProtectionPlans } from '../../state/protection/protectionPlans';
import { openProtection, protectionUi } from '../../state/protection/protectionUi';
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { derive } from '../../window/slices';
import { PasswordDialog } from '../files/passwords/PasswordDialog';
import { lateDialog } from '../kit/lateDialog';
import { applyProtectionPlan, applySecurity, removeProtection } from './planActions';
import { followDroppedPlans } from './planDrops';

const CertificatePrompt = lazy(() => import('../files/passwords/CertificatePrompt'));
const RightsDialog = lazy(() => import('../files/passwords/RightsDialog'));
const ProtectionDialog = lateDialog(() => import('./ProtectionDialog'));

function PasswordHost() {
  const app = useAppWindow();
  const { prompt } = useSlice(passwordState);
  const file = prompt?.files[prompt.index];
  if (!file) return null;
  const answer = (password: string) => answerPassword(app, password);
  const cancel = () => answerPassword(app, null);
  return prompt.byCertificate ? (
    <CertificatePrompt key={prompt.index} file={file} platform={app.platform} onOpened={answer} onCancel={cancel} />
  ) : (
    <PasswordDialog fileName={file.name} retry={prompt.retry} onSubmit={answer} onCancel={cancel} />
  );
}

function RightsHost() {
  const app = useAppWindow();
  const { source } = useSlice(rightsDialog);
  if (!source) return null;
  const { id, name, rights, encryption, security } = source;

  async function unlock(password: string) {
    const answer = await app.doc.unlock(id, password);
    if (answer === 'ok')
      setStatus(app, t('Restrictions levées pour « {name} », jusqu’à la fermeture d’Ostrel PDF.', { name }));
    return answer;
  }
  return (
    <RightsDialog
      fileName={name}
      rights={rights}
      encryption={encryption}
      hasOpenPassword={!!security?.userPassword}
      onUnlock={unlock}
      onClose={() => app.set(rightsDialog, { source: null })}
    />
  );
}

function ProtectionHost() {
  const app = useAppWindow();
  const { dialog } = useSlice(protectionUi);
  if (!dialog) return null;
  const { security, certificates } = app.get(documentState).extras;
  return (
    <ProtectionDialog
      value={security}
      forPeople={!!certificates}
      planId={dialog.planId}
      onApply={security => applySecurity(app, security)}
      onClose={() => app.set(protectionUi, { dialog: null })}
    />
  );
}

export const protectionFeature: Feature = {
  commands: {
    protect: app => openProtection(app),
    removeProtection,
    unlockRights: app =>
      app.set(rightsDialog, { source: app.get(documentState).sources.find(source => source.rights) ?? null }),
  },
  dialogs: { password: PasswordHost, rights: RightsHost, protection: ProtectionHost },
  panels: { protection: lazy(() => import('./ProtectionPanel')) },
  ribbon: derive(
    app => [app],
    app => ({
      protectionPlans: allProtectionPlans,
      protectWithPlan: (id: string) => applyProtectionPlan(app, id),
    }),
  ),
  start: followDroppedPlans,
};
