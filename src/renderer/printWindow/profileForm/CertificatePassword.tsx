import { useState } from 'react';
import { Row } from '../../components/kit/controls/fields';
import { KeptPassword } from '../../components/kit/controls/KeptPassword';
import { t } from '../../i18n';

interface CertificatePasswordProps {
  value: string;
  onChange(password: string): void;
}

/** Of a certificate file. The one that is there stays until another is typed. */
export function CertificatePassword({ value, onChange }: CertificatePasswordProps) {
  const label = t('Mot de passe du certificat');
  const [kept, setKept] = useState(!!value);
  const [typed, setTyped] = useState('');
  function type(password: string) {
    setTyped(password);
    onChange(password);
  }
  return (
    <Row className="certificate-password">
      {kept ? (
        <KeptPassword label={label} onReplace={() => setKept(false)} />
      ) : (
        <input
          type="password"
          autoComplete="off"
          // biome-ignore lint/a11y/noAutofocus: the user has asked to type here
          autoFocus={!!value}
          aria-label={label}
          placeholder={label}
          value={typed}
          onChange={({ target }) => type(target.value)}
          onBlur={() => setKept(!!value)}
        />
      )}
    </Row>
  );
}
