/*
 * Lets the user set the address of a settings server, how often it is checked and whether files
 * must be signed, and start a check by hand. Each change is merged into the stored settings
 * through attempt, whose trouble is shown at the bottom. The result of a check isn't taken from
 * the call but from the stored status, so the last one also shows when the component is drawn
 * anew.
 */
import { useState } from 'react';
import { t } from '../../i18n';
import {
  changeServerSettings,
  type ProtectionServerSettings,
  useServerSettings,
  useServerStatus,
} from '../../state/protection/settingsServer';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { useDraft } from '../kit/controls/DraftInput';
import { Checkbox, Field, Row, Select, Trouble } from '../kit/controls/fields';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { shownDate } from '../kit/shownDate';
import { checkProtectionServer } from './checkServer';

/** In hours. */
const INTERVALS = [
  { value: 0, label: t('à chaque démarrage') },
  { value: 1, label: t('toutes les heures') },
  { value: 4, label: t('toutes les 4 heures') },
  { value: 24, label: t('une fois par jour') },
  { value: 168, label: t('une fois par semaine') },
];

const EXAMPLES = ['https://mairie.fr/p.json', '\\\\serveur\\partage\\p.json'] as const;

export function SettingsServer() {
  const { platform } = useAppWindow();
  const settings = useServerSettings();
  const status = useServerStatus();
  const [checking, setChecking] = useState(false);
  const { trouble, attempt } = useAttempt();
  // Merges into the settings that the callback receives, not those last drawn, so a change of one
  // field doesn't undo another.
  const change = (changed: Partial<ProtectionServerSettings>) =>
    attempt(() => changeServerSettings(settings => ({ ...settings, ...changed })));

  async function move(typed: string) {
    const address = typed.trim();
    const former = settings.address;
    await change({ address });
    // Now, while he thinks of it: the next check may come when he does something else.
    if (address && !(await platform.signing.settings.allow(address))) await change({ address: former });
  }
  const address = useDraft(settings.address, move);

  // True makes the check run even when it isn't due yet. Meanwhile the button is disabled, so a
  // second click can't start another.
  async function check() {
    setChecking(true);
    await checkProtectionServer(platform, true);
    setChecking(false);
  }

  // Without a status there is nothing to show. A good one appears as a plain message, a bad one as
  // trouble, unless attempt has a trouble of its own, which goes first.
  const last = status && {
    text: t('Dernière vérification le {date} : {message}', { date: shownDate(status.at), message: status.message }),
    ok: status.ok,
  };
  return (
    <>
      <Field label={t('Charger les paramètres depuis un serveur (adresse)')}>
        <input placeholder={t('ex. {web} ou {share}', { web: EXAMPLES[0], share: EXAMPLES[1] })} {...address} />
      </Field>
      <Field label={t('Vérification')}>
        <Select value={settings.hours} options={INTERVALS} onChange={hours => change({ hours })} />
      </Field>
      <Checkbox
        label={t('N’accepter que des fichiers signés par une identité approuvée (recommandé)')}
        checked={settings.signedOnly}
        onChange={signedOnly => change({ signedOnly })}
      />
      <Row>
        <Button disabled={checking || !address.value.trim()} onClick={check}>
          {checking ? t('Vérification…') : t('Vérifier maintenant')}
        </Button>
      </Row>
      {last?.ok && (
        <p className="copyable" role="status">
          {last.text}
        </p>
      )}
      <Trouble>{trouble || (last?.ok === false && last.text)}</Trouble>
    </>
  );
}
