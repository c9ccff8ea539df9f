import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { Select } from '../controls/fields';
import type { CertificateFileChoice } from './useCertificateFile';

/** The chosen certificate file among those that were used before. */
export function IdentitySelect({ choice }: { choice: CertificateFileChoice }) {
  const { chosen: file, identities } = choice;
  const listed = identities.find(({ location }) => location.toLowerCase() === file?.location?.toLowerCase());
  const options = [
    ...(listed ? [] : [{ value: undefined, label: file?.name ?? t('Aucun fichier choisi') }]),
    ...identities.map(({ location, name }) => ({ value: location, label: `${name} — ${fileName(location)}` })),
  ];
  return (
    <Select
      title={file?.location}
      value={listed?.location}
      options={options}
      onChange={location => location !== undefined && choice.takeIdentity(location)}
    />
  );
}
