import { useEffect, useState } from 'react';
import type { PrintSettings } from '../../bridge/printWindow';
import { Button } from '../components/kit/Button';
import { t } from '../i18n';
import { describeLoadError } from '../pdf/opening/describeLoadError';
import { core } from './core';
import { ProfileForm } from './profileForm/ProfileForm';

interface PrintAppProps {
  mode: 'job' | 'profiles';
  jobId: string;
}

/** One received print, or the print profiles. */
export function PrintApp({ mode, jobId }: PrintAppProps) {
  const [settings, setSettings] = useState<PrintSettings>();
  const [message, setMessage] = useState(t('Chargement…'));
  useEffect(
    () =>
      void core.printSettings().then(
        settings => {
          setSettings(settings);
          setMessage('');
        },
        error => setMessage(describeLoadError(error)),
      ),
    [],
  );
  const profile = settings?.profiles[0];
  async function create() {
    if (!profile) return;
    const result = await core.runPrintJob(jobId, profile);
    if (result.ok) core.closePrintWindow();
    else setMessage(result.message);
  }
  return (
    <main>
      {settings && profile && <ProfileForm value={profile} settings={settings} onChange={() => {}} />}
      <p role="status">{message}</p>
      {mode === 'job' && <Button onClick={create}>{t('Créer le PDF')}</Button>}
    </main>
  );
}
