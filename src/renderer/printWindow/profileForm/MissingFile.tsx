import { useEffect, useState } from 'react';
import { Trouble } from '../../components/kit/controls/fields';
import { whenFound } from '../../components/kit/whenFound';
import { t } from '../../i18n';

/** Says so when a file that the profile needs is no longer there. */
export function MissingFile({ path }: { path: string }) {
  const [missing, setMissing] = useState<string>();
  useEffect(() => {
    const { desktop } = window;
    if (!desktop) return;
    return whenFound(desktop.missingFiles([path]), ([isMissing]) => setMissing(isMissing ? path : undefined));
  }, [path]);
  return <Trouble>{missing === path && t('Fichier introuvable : {location}', { location: path })}</Trouble>;
}
