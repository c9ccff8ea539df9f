/*
 * Renders the opening password, the switch that restricts rights and, while that is on, the owner
 * password with its permissions. Both passwords go through `PasswordFields`, which reads and
 * patches the shared form by field name. Nothing is checked here, not even that the two entries of
 * a password agree; the section only shows hints.
 */
import { t } from '../../i18n';
import { Checkbox, Row } from '../kit/controls/fields';
import { KeptPassword } from '../kit/controls/KeptPassword';
import { Section } from '../kit/dialogs/Section';
import { PermissionChecks } from './PermissionChecks';
import { lacksOpenPassword } from './protectionForm';
import type { ProtectionChoices } from './useProtectionForm';

interface PartProps {
  choices: ProtectionChoices;
}

/** The password that opens the document, and the rights of those who have only that one. */
export function PasswordSection({ choices }: PartProps) {
  // `value` is the protection in force and `form` what the user is editing. The hint on an unknown
  // opening password depends on `value` alone, so typing does not make it go away.
  const { value, chosen, form, change } = choices;
  // The owner password counts for the hint on spaces only while rights are restricted, so one left
  // in the form after the box is cleared raises nothing. An entry such as "abc " differs from its
  // trimmed form and brings up the hint; the password itself is not trimmed here.
  const { open, restrict, owner } = form;
  return (
    <Section icon="lock" title={t('Mot de passe d’ouverture')}>
      <PasswordFields
        choices={choices}
        which="open"
        label={t('Mot de passe d’ouverture')}
        placeholder={chosen?.openPassword ? t('Mot de passe') : t('Mot de passe (vide : pas de mot de passe)')}
        againLabel={t('Confirmation du mot de passe d’ouverture')}
      />
      {lacksOpenPassword(value) && (
        <p className="hint">
          {t(
            'Ce fichier a un mot de passe d’ouverture qui n’est pas connu ici. Il reste valable tant que la protection ne change pas.',
          )}
        </p>
      )}
      <Checkbox
        label={t('Restreindre les droits (impression, copie, modification…)')}
        checked={restrict}
        onChange={restrict => change({ restrict })}
      />
      {restrict && <Rights choices={choices} />}
      {[open, restrict ? owner : ''].some(password => password !== password.trim()) && (
        <p className="hint" role="status">
          {t('Un mot de passe commence ou finit par une espace, qu’il faudra taper aussi pour ouvrir le document.')}
        </p>
      )}
    </Section>
  );
}

/**
 * Mounted only while the rights are restricted. The permissions come back from the boxes as a
 * whole object, which replaces the former one in the form.
 */
const Rights = ({ choices }: PartProps) => (
  <div className="protection-rights">
    <PasswordFields
      choices={choices}
      which="owner"
      label={t('Mot de passe propriétaire')}
      placeholder={t('Mot de passe propriétaire')}
      againLabel={t('Confirmation du mot de passe propriétaire')}
    />
    <p className="hint">
      {t(
        'Le mot de passe propriétaire est celui des droits : il lève les limites ci-dessous. Ne le donnez pas aux lecteurs.',
      )}
    </p>
    <p className="hint">{t('Autoriser :')}</p>
    <PermissionChecks value={choices.form.permissions} onChange={permissions => choices.change({ permissions })} />
  </div>
);

interface PasswordFieldsProps extends PartProps {
  /**
   * Doubles as the field name in the form and as the key into `kept`, so its values must match
   * both.
   */
  which: 'open' | 'owner';
  label: string;
  placeholder: string;
  againLabel: string;
}

/** A password that is typed twice, or one that is stored and can only be replaced. */
function PasswordFields({ choices, which, label, placeholder, againLabel }: PasswordFieldsProps) {
  // A kept password has no input at all: `replace` is called with its name, and the inputs appear
  // once `kept` no longer holds it. `first` names the password whose input takes the focus on
  // mounting, so at most one of the two groups claims it.
  const { form, kept, first, change, replace } = choices;
  // Names the field of the second entry: `owner` gives `ownerAgain`. Without `as const` the type
  // would be a plain string, which could not index the form.
  const again = `${which}Again` as const;
  return (
    <Row className="protection-passwords">
      {kept[which] ? (
        <KeptPassword label={label} onReplace={() => replace(which)} />
      ) : (
        <>
          <input
            type="password"
            autoComplete="off"
            // biome-ignore lint/a11y/noAutofocus: the dialog asks for passwords
            autoFocus={which === first}
            aria-label={label}
            placeholder={placeholder}
            value={form[which]}
            onChange={({ target }) => change({ [which]: target.value })}
          />
          <input
            type="password"
            autoComplete="off"
            aria-label={againLabel}
            placeholder={t('Confirmation')}
            value={form[again]}
            onChange={({ target }) => change({ [again]: target.value })}
          />
        </>
      )}
    </Row>
  );
}
