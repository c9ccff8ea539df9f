import { useEffect, useRef, useState } from 'react';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { TimestampServer } from '../../../state/signing/signatureOptions';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Field, Row, Trouble } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { onEnter } from '../../kit/keys/onEnter';
import { keptSecret, saveServer } from './saveServer';

interface ServerFormProps {
  /** Without one it is a new one. */
  server: TimestampServer | undefined;
  onSaved(): void;
  onCancel(): void;
}

export function ServerForm({ server, onSaved, onCancel }: ServerFormProps) {
  const { signing } = useAppWindow().platform;
  const [name, setName] = useState(server?.name ?? '');
  const [url, setUrl] = useState(server?.url ?? 'http://');
  const [username, setUsername] = useState(server?.username ?? '');
  const [password, setPassword] = useState('');
  const [error, setError] = useState('');
  const [busy, setBusy] = useState(false);

  const first = useRef<HTMLInputElement>(null);
  useEffect(() => first.current?.focus(), []);

  async function save() {
    if (busy) return;
    setBusy(true);
    await saveServer(server, { name, url, username, password }, signing.protectSecret).then(onSaved, error =>
      setError(describeLoadError(error)),
    );
    setBusy(false);
  }
  const field = (value: string, set: (value: string) => void) => ({
    value,
    onChange: ({ target }: { target: HTMLInputElement }) => set(target.value),
    onKeyDown: onEnter(save),
  });
  return (
    <Section icon="clock" title={server ? t('Modifier le serveur') : t('Nouveau serveur d’horodatage')}>
      <Field label={t('Nom')}>
        <input ref={first} placeholder={t('Ex. Autorité de la préfecture')} {...field(name, setName)} />
      </Field>
      <Field
        label={t('Adresse (RFC 3161)')}
        hint={
          username.trim() && /^http:/i.test(url.trim())
            ? t('Avec http://, le mot de passe peut être lu en chemin : préférez https:// si le serveur le permet.')
            : undefined
        }
      >
        <input {...field(url, setUrl)} />
      </Field>
      <Field label={t('Identifiant (facultatif, si le serveur demande un compte)')}>
        <input autoComplete="off" {...field(username, setUsername)} />
      </Field>
      {username.trim() && (
        <Field
          label={t('Mot de passe')}
          hint={t(
            'Chiffré par Windows pour votre session : il ne quitte ce poste que vers ce serveur, au moment de signer.',
          )}
        >
          <input
            type="password"
            autoComplete="new-password"
            placeholder={keptSecret(server, url) && t('(inchangé)')}
            {...field(password, setPassword)}
          />
        </Field>
      )}
      <Trouble>{error}</Trouble>
      <Row>
        <Button onClick={onCancel}>{t('Annuler')}</Button>
        <Button kind="primary" disabled={busy} onClick={save}>
          {t('Enregistrer')}
        </Button>
      </Row>
    </Section>
  );
}
