/*
 * Shows the protection of a review to everybody in it, and gives the initiator the controls to
 * change it. Each control sends only its own field to changeSecurity through the attempt. The
 * texts and the checkbox follow the settings passed in, so they change once the new settings are
 * written and not at the click.
 */
import { useState } from 'react';
import type { ReviewSettings } from '../../../../core/sharedReview/reviewFiles';
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Row } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { onEnter } from '../../kit/keys/onEnter';
import { changeSecurity, type SecurityChange } from '../actions';
import type { Attempt } from './SessionFace';

interface SecurityProps {
  settings: ReviewSettings;
  isInitiator: boolean;
  attempt: Attempt;
}

/**
 * `code` is tested only for being there; what it holds is never shown.
 */
export function Security({ settings: { mode, code, live }, isInitiator, attempt }: SecurityProps) {
  const app = useAppWindow();
  const [newCode, setNewCode] = useState('');
  // A mode other than 'secure' is shown as normal, and the button always offers the opposite of
  // the present one.
  const isSecure = mode === 'secure';
  // The parameter hides the function's own name: inside, `change` is the set of fields to write.
  const change = (change: SecurityChange) => attempt(() => changeSecurity(app, change));
  function changeCode() {
    // Enter calls this as well, whatever the button's state, so blank input has to be stopped
    // here.
    if (!newCode.trim()) return;
    change({ code: newCode });
    // The field is emptied at once, without waiting for the write, so the typed code doesn't
    // linger in it. After a failure it must be typed again.
    setNewCode('');
  }
  return (
    <Section icon="lock" title={t('Sécurité')}>
      <p>
        {isSecure
          ? t('Mode Sécurisé : seul l’initiateur peut enregistrer le document.')
          : t('Mode Normal : les participants peuvent enregistrer le document.')}{' '}
        {code ? t('Code d’accès demandé.') : t('Sans code d’accès.')}{' '}
        {live ? t('Pages et texte modifiés partagés en temps réel.') : t('Commentaires partagés seuls.')}
      </p>
      {isInitiator && (
        <>
          <Row>
            <Button onClick={() => change({ mode: isSecure ? 'normal' : 'secure' })}>
              {isSecure ? t('Passer en mode Normal') : t('Passer en mode Sécurisé')}
            </Button>
            <Checkbox
              label={t('Pages et texte en temps réel')}
              title={t(
                'Les fichiers d’origine des pages sont alors copiés dans le dossier commun, avec ce qui se trouve sous les zones à caviarder.',
              )}
              checked={!!live}
              onChange={live => change({ live })}
            />
          </Row>
          <Row>
            <input
              type="password"
              autoComplete="off"
              aria-label={t('Nouveau code d’accès')}
              placeholder={t('Nouveau code d’accès')}
              value={newCode}
              onChange={({ target }) => setNewCode(target.value)}
              onKeyDown={onEnter(changeCode)}
            />
            <Button disabled={!newCode.trim()} onClick={changeCode}>
              {t('Changer le code')}
            </Button>
            {code && <Button onClick={() => change({ code: null })}>{t('Retirer le code')}</Button>}
          </Row>
        </>
      )}
    </Section>
  );
}
