import { t } from '../../i18n';
import { rightsDialog } from '../../state/document/protection';
import { setStatus } from '../../state/frame/status';
import { useAppWindow, useSlice } from '../../window/hooks';
import RightsDialog from '../files/passwords/RightsDialog';

export default function RightsHost() {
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
