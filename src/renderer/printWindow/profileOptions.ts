import type { StoredProfiles } from '../../bridge/printWindow';
import { t, ts } from '../i18n';

/** For a list in which the user chooses one. */
export const profileOptions = ({ profiles, defaultId }: StoredProfiles) =>
  profiles.map(({ id, name: given }) => {
    const name = given.trim() || t('Profil sans nom');
    if (id !== defaultId) return { value: id, label: name };
    const label = ts(t('{name} (par défaut)', { name }), '{name} (par défaut) (profil)', { name });
    return { value: id, label };
  });
