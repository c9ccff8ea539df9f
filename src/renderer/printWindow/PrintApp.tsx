import { type ReactNode, useEffect, useState } from 'react';
import { t } from '../i18n';
import { describeLoadError } from '../pdf/opening/describeLoadError';
import { core } from './core';
import { JobView } from './JobView';
import { PrintNotice } from './PrintNotice';
import { ProfilesView } from './ProfilesView';

interface PrintAppProps {
  mode: 'job' | 'profiles';
  jobId: string;
}

/** One received print, or the print profiles. */
export function PrintApp({ mode, jobId }: PrintAppProps) {
  const [shown, setShown] = useState<ReactNode>(<PrintNotice text={t('Chargement…')} isPassing />);
  useEffect(() => {
    async function load() {
      const [settings, job] = await Promise.all([
        core.printSettings(),
        mode === 'job' ? core.printJob(jobId).catch(() => null) : null,
      ]);
      if (mode === 'profiles') return <ProfilesView settings={settings} />;
      return job ? (
        <JobView job={job} settings={settings} />
      ) : (
        <PrintNotice text={t('Cette impression a déjà été traitée.')} />
      );
    }
    void load()
      .catch(error => <PrintNotice text={describeLoadError(error)} />)
      .then(setShown);
  }, [mode, jobId]);
  return shown;
}
