/*
 * Shows what a document's author permits and, where a password can lift the restrictions, asks for
 * it. RightsList draws the table alone; RightsDialog adds the explanation, the password field and
 * the handling of answers. The password is judged by onUnlock, whose reply either closes the
 * dialog or picks the sentence shown at the field. Encryption for recipients is treated apart
 * throughout, since no password lifts those rights.
 */
import './RightsDialog.css';
import { useState } from 'react';
import { allowsAnyChange } from '../../../../core/comments/allowedChanges';
import type { EncryptionInfo } from '../../../../core/pdf/encryption/encryptionInfo';
import { isForPeople } from '../../../../core/pdf/encryption/isForPeople';
import { ALL_RIGHTS, type DocumentRights } from '../../../../core/pdf/encryption/permissions';
import { t } from '../../../i18n';
import { Icon } from '../../../icons/Icon';
import { Field } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';

interface RightsListProps {
  rights: DocumentRights;
  /**
   * Null leaves out the row that names the algorithm.
   */
  encryption: EncryptionInfo | null;
  hasOpenPassword: boolean;
}

export function RightsList({ rights, encryption, hasOpenPassword }: RightsListProps) {
  // Used only when printing is not 'none'. With 'low' the row counts as allowed, with the check
  // icon, but reads that only low resolution is permitted.
  const printed = rights.printing === 'low' ? t('Basse résolution seulement') : t('Permise');
  // Each row brings its own two words because the French adjectives agree with the label in gender
  // and number. The label is also the React key, so no two rows may share one.
  const rows: [label: string, isAllowed: boolean, allowed: string, denied: string][] = [
    [t('Impression'), rights.printing !== 'none', printed, t('Interdite')],
    [t('Copie du texte et des images'), rights.copying, t('Permise'), t('Interdite')],
    [t('Modification du document'), rights.modifying, t('Permise'), t('Interdite')],
    [t('Commentaires'), rights.annotating, t('Permis'), t('Interdits')],
    [t('Remplissage des formulaires et signature'), rights.fillingForms, t('Permis'), t('Interdits')],
    [t('Assemblage (insérer, supprimer, faire pivoter des pages)'), rights.assembling, t('Permis'), t('Interdit')],
    [t('Lecteurs d’écran (accessibilité)'), rights.accessibility, t('Permis'), t('Interdits')],
  ];
  return (
    <table className="rights-list">
      <tbody>
        {rows.map(([label, isAllowed, allowed, denied]) => (
          <tr key={label}>
            <th scope="row">{label}</th>
            <td className={isAllowed ? undefined : 'denied'}>
              <Icon name={isAllowed ? 'check' : 'dismiss'} className="sign" /> {isAllowed ? allowed : denied}
            </td>
          </tr>
        ))}
        <tr>
          <th scope="row">{isForPeople(encryption) ? t('Ouverture') : t('Mot de passe d’ouverture')}</th>
          <td>
            {isForPeople(encryption)
              ? t('Avec le certificat d’un destinataire')
              : hasOpenPassword
                ? t('Oui')
                : t('Non')}
          </td>
        </tr>
        {encryption && (
          <tr>
            <th scope="row">{t('Chiffrement')}</th>
            <td>{encryption.algorithm}</td>
          </tr>
        )}
      </tbody>
    </table>
  );
}

/**
 * The rights are left out of the inherited props and declared again, because here they may be null
 * while the table needs a value.
 */
interface RightsDialogProps extends Omit<RightsListProps, 'rights'> {
  fileName: string;
  /** Null when none is in force. */
  rights: DocumentRights | null;
  /** The pages of the file are to come into another document. */
  forPages?: boolean;
  /**
   * 'opening' means that the password opens the document but is not the one for the rights, which
   * earns its own explanation.
   */
  onUnlock(password: string): Promise<'ok' | 'opening' | 'wrong'>;
  onClose(): void;
}

/**
 * Keyed by the answers of onUnlock other than 'ok', so a new kind of refusal needs its sentence
 * here.
 */
const REFUSALS = {
  opening: t(
    'C’est le mot de passe d’ouverture du document : il ne lève pas les restrictions. Saisissez le mot de passe des droits.',
  ),
  wrong: t('Ce mot de passe n’est pas celui des droits de ce document.'),
};

export default function RightsDialog(props: RightsDialogProps) {
  // What remains in protection is encryption and hasOpenPassword, which are passed on to
  // RightsList as they are.
  const { fileName, rights, forPages, onUnlock, onClose, ...protection } = props;
  const [password, setPassword] = useState('');
  const [error, setError] = useState('');
  const [checking, setChecking] = useState(false);
  // Each recipient has his own rights, which no password lifts.
  const ofPerson = isForPeople(protection.encryption);
  // Used only as a condition. It needs rights in force, known encryption to test a password
  // against, and a document that is not encrypted for recipients.
  const unlockable = rights && protection.encryption && !ofPerson;
  // False when no rights are in force. With rights, it holds only if they allow no change at all,
  // so a document that still permits comments, for example, is not called read-only.
  const isReadOnly = !!rights && !allowsAnyChange(rights);

  async function submit() {
    setError('');
    setChecking(true);
    // A failed check counts as a wrong password, so the dialog always gets an answer and the
    // button is enabled again.
    const answer = await onUnlock(password).catch(() => 'wrong' as const);
    setChecking(false);
    // Success closes through the same onClose as giving up; the caller learns of the unlocking in
    // onUnlock, not here.
    if (answer === 'ok') onClose();
    else setError(REFUSALS[answer]);
  }

  // With nothing to unlock there is no answer button to give, and Enter closes the dialog.
  const leaving = { onEnter: onClose };
  // The label for closing says what declining means: the file is left aside, the document can only
  // be read, or the restrictions stay. The case of pages for another document is tested first,
  // whatever the rights allow.
  const unlocking = {
    closeLabel: forPages
      ? t('Laisser ce fichier')
      : isReadOnly
        ? t('Consulter seulement')
        : t('Garder les restrictions'),
    answer: {
      label: t('Lever les restrictions'),
      give: submit,
      refusal: !password && t('Saisissez le mot de passe des droits.'),
      disabled: checking,
    },
  };
  // Null rights are shown as ALL_RIGHTS, so the table then lists everything as permitted under a
  // sentence saying that no restriction is in force.
  return (
    <Dialog title={t('Droits du document')} size="medium" onClose={onClose} {...(unlockable ? unlocking : leaving)}>
      <p className="copyable">
        {rights && ofPerson
          ? t('Ce que votre certificat permet de faire de « {fileName} » :', { fileName })
          : rights
            ? t('L’auteur de « {fileName} » a limité ce que vous pouvez en faire :', { fileName })
            : t('« {fileName} » : aucune restriction en vigueur.', { fileName })}
      </p>
      <RightsList rights={rights ?? ALL_RIGHTS} {...protection} />
      {!ofPerson && (forPages || rights?.modifying === false) && (
        <p className="hint">
          {forPages
            ? t('Sans le mot de passe des droits, ses pages ne peuvent pas être reprises dans un autre document.')
            : isReadOnly
              ? t('Sans le mot de passe des droits, le document se consulte, mais ne peut pas être enregistré.')
              : t('Sans le mot de passe des droits, seul ce qui est permis ci-dessus peut être changé et enregistré.')}
        </p>
      )}
      {unlockable && (
        <Field
          label={t('Mot de passe des droits (mot de passe propriétaire)')}
          hint={t(
            'Retenu jusqu’à la fermeture d’Ostrel PDF : ce document se rouvrira sans restriction pendant la session.',
          )}
          error={error}
        >
          <input
            autoFocus
            type="password"
            autoComplete="off"
            value={password}
            onChange={event => {
              setPassword(event.target.value);
              // The refusal was about the former text, so it goes with the first change.
              setError('');
            }}
          />
        </Field>
      )}
      {rights && !unlockable && (
        <p className="hint">
          {ofPerson
            ? t(
                'Aucun mot de passe ne lève ces restrictions : demandez à l’auteur un document qui vous donne d’autres droits.',
              )
            : t('Ce chiffrement ne permet pas de lever les restrictions ici.')}
        </p>
      )}
    </Dialog>
  );
}
