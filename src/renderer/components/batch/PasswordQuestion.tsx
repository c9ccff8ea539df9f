import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { t } from '../../i18n';
import type { PasswordQuestion as Question } from '../../state/batch/batch';
import { Button } from '../kit/controls/Button';
import { Row } from '../kit/controls/fields';
import { onEnter } from '../kit/keys/onEnter';

/** Other files go on while it waits. */
export function PasswordQuestion({ name, isWrong, answer, passAll, wait }: Question) {
  const [password, setPassword] = useState('');
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), []);
  const give = () => password && answer(password);
  /** Escape leaves this file, not the run. */
  function takeKey(press: KeyboardEvent) {
    if (press.key !== 'Escape') return onEnter(give)(press);
    press.preventDefault();
    answer(null);
  }
  return (
    <div role="alert" className="batch-notice">
      <p>
        <b>{name}</b> {t('est protégé par un mot de passe.')}{' '}
        {isWrong && <span className="trouble">{t('Mot de passe incorrect.')}</span>}
      </p>
      <Row>
        <input
          ref={field}
          type="password"
          autoComplete="off"
          aria-label={t('Mot de passe du fichier')}
          placeholder={t('Mot de passe du fichier')}
          value={password}
          onChange={({ target }) => {
            setPassword(target.value);
            wait();
          }}
          onKeyDown={takeKey}
        />
        <Button kind="primary" disabled={!password} onClick={give}>
          {t('Traiter ce fichier')}
        </Button>
        <Button onClick={() => answer(null)}>{t('Passer ce fichier')}</Button>
        <Button
          title={t('Passer ce fichier et les fichiers protégés suivants de ce traitement, sans le demander')}
          onClick={passAll}
        >
          {t('Ignorer tout')}
        </Button>
      </Row>
      <p className="hint">
        {t('Sans réponse d’ici cinq minutes, les fichiers protégés sont passés : vous pourrez les traiter ensuite.')}
      </p>
    </div>
  );
}
