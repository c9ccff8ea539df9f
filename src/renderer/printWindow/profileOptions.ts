import type { StoredProfiles } from '../../bridge/printWindow';
import { t } from '../i18n';

/** For a list in which the user chooses one. */
export const profileOptions = ({ profiles, defaultId }: StoredProfiles) =>
  profiles.map(({ id, name: given }) => {
    const name = given.trim() || t('Profil sans nom');
    return { value: id, label: id === defaultId ? t('{name} (par défaut)', { name }) : name };
  });
