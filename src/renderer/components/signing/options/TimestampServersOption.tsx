import './TimestampServersOption.css';
import { useId, useState } from 'react';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import {
  changeTimestampSettings,
  defaultServer,
  loadTimestampSettings,
  type TimestampServer,
  type TimestampSettings,
  useTimestampSettings,
} from '../../../state/signing/signatureOptions';
import { Button } from '../../kit/controls/Button';
import { Row, Trouble } from '../../kit/controls/fields';
import { askConfirm } from '../../kit/dialogs/prompts';
import { ServerForm } from './ServerForm';

function accountOf({ username, secret }: TimestampServer) {
  if (!username) return null;
  return ` · ${t('compte {user}', { user: username })}${secret ? '' : t(' (sans mot de passe)')}`;
}

/** Each change is made to what is stored now, where another tab may have added a server. */
export function TimestampServersOption() {
  const settings = useTimestampSettings();
  const [edited, setEdited] = useState<TimestampServer | 'new' | null>(null);
  const [error, setError] = useState('');
  const group = useId();
  const nameId = ({ id }: TimestampServer) => `${group}-${id}`;

  function change(change: (settings: TimestampSettings) => TimestampSettings) {
    setError('');
    try {
      changeTimestampSettings(change);
    } catch (error) {
      setError(describeLoadError(error));
    }
  }
  function edit(server: TimestampServer | 'new' | null) {
    setError('');
    setEdited(server);
  }
  async function remove({ id, name }: TimestampServer) {
    const isOnlyOne = loadTimestampSettings().servers.every(server => server.id === id);
    if (isOnlyOne) return setError(t('Gardez au moins un serveur d’horodatage.'));
    const agrees = await askConfirm({
      title: t('Supprimer le serveur'),
      message: t('Supprimer le serveur « {name} » ?', { name }),
      confirm: t('Supprimer'),
    });
    if (agrees) change(settings => ({ ...settings, servers: settings.servers.filter(server => server.id !== id) }));
  }

  return (
    <div className="timestamp-servers">
      <p>{t('Serveurs d’horodatage (la signature est datée par l’un d’eux, au choix dans la boîte de signature)')}</p>
      <ul>
        {settings.servers.map(server => (
          <li key={server.id}>
            <label className="choice" title={t('Serveur proposé d’office dans la boîte de signature')}>
              <input
                type="radio"
                name={group}
                aria-describedby={nameId(server)}
                checked={server === defaultServer(settings)}
                onChange={() => change(settings => ({ ...settings, defaultId: server.id }))}
              />
              <span>{t('par défaut')}</span>
            </label>
            <p>
              <strong id={nameId(server)}>{server.name}</strong>
              <span className="hint">
                <code>{server.url}</code>
                {accountOf(server)}
              </span>
            </p>
            <Button aria-describedby={nameId(server)} onClick={() => edit(server)}>
              {t('Modifier…')}
            </Button>
            <Button aria-describedby={nameId(server)} onClick={() => remove(server)}>
              {t('Supprimer')}
            </Button>
          </li>
        ))}
      </ul>
      {edited ? (
        <ServerForm
          key={edited === 'new' ? edited : edited.id}
          server={edited === 'new' ? undefined : edited}
          onSaved={() => edit(null)}
          onCancel={() => edit(null)}
        />
      ) : (
        <Row>
          <Button onClick={() => edit('new')}>{t('Ajouter un serveur…')}</Button>
        </Row>
      )}
      <Trouble>{error}</Trouble>
    </div>
  );
}
