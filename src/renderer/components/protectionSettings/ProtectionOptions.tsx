/*
 * Draws the protection section of the options: the server and the search base of the LDAP
 * directory, then the exchange by file and the settings server. Each text field is a draft of a
 * stored value, and what is typed goes to keepDirectory without the blanks around it.
 */
import { t } from '../../i18n';
import { keepDirectory, useDirectory } from '../../state/signing/directory';
import { useDraft } from '../kit/controls/DraftInput';
import { Field } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';
import { SettingsExchange } from './SettingsExchange';
import { SettingsServer } from './SettingsServer';

/** What an administrator sets on one workstation, and the others take over. */
export function ProtectionOptions() {
  const directory = useDirectory();
  // Each draft hands over its own key alone, so neither field sends a stale value of the other.
  const server = useDraft(directory.server, typed => keepDirectory({ server: typed.trim() }));
  const base = useDraft(directory.base, typed => keepDirectory({ base: typed.trim() }));
  return (
    <Section icon="lock" title={t('Protection')}>
      <Field label={t('Annuaire LDAP des certificats (serveur)')}>
        <input placeholder={t('ex. {example}', { example: 'annuaire.mairie.fr' })} {...server} />
      </Field>
      <Field label={t('Base de recherche (facultative)')}>
        <input placeholder={t('ex. {example}', { example: 'ou=Personnes,dc=mairie,dc=fr' })} {...base} />
      </Field>
      <SettingsExchange />
      <SettingsServer />
    </Section>
  );
}
