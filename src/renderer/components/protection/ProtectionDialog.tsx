/*
 * Puts together the dialog that sets, changes or removes password protection. `useProtectionForm`
 * holds the choices shared by the sections, so an edit in one shows in the others and in the
 * summary. Nothing reaches the caller until the user applies: `checked` then yields the security
 * to hand over, and the dialog closes. Removing the protection takes a shorter way, with null and
 * no check of the form.
 */
import './ProtectionDialog.css';
import type { ReactNode } from 'react';
import { usedAlgorithm } from '../../../core/pdf/encryption/passwordBytes';
import { protectionSummary } from '../../../core/protection/plans/labels';
import type { DocumentSecurity } from '../../../core/protection/security';
import { t } from '../../i18n';
import { Button } from '../kit/controls/Button';
import { Trouble } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { Section } from '../kit/dialogs/Section';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { EncryptionSection } from './EncryptionSection';
import { PasswordSection } from './PasswordSection';
import { PlanChoice } from './PlanChoice';
import { losesOwnerPassword } from './protectionForm';
import { type ProtectionChoices, useProtectionForm } from './useProtectionForm';

interface ProtectionDialogProps {
  /** The protection in force. */
  value: DocumentSecurity | null;
  /** The plan to start from. */
  planId?: string | undefined;
  /** What it does to the document that is open. */
  notes?: ReactNode;
  /**
   * The dialog is for a print profile, which encrypts whole documents, with AES. The page does not know its stored
   * passwords.
   */
  forProfile?: boolean;
  /** Null removes the protection. */
  onApply(security: DocumentSecurity | null): void;
  /** Called also after `onApply`. */
  onClose(): void;
}

export default function ProtectionDialog(props: ProtectionDialogProps) {
  const { value, planId, notes, forProfile = false, onApply, onClose } = props;
  // One object for all the sections. Calling the hook again in a section would give it a form of
  // its own, cut off from the others.
  const choices = useProtectionForm({ value, planId, forProfile });
  const { trouble, attempt } = useAttempt();

  // Closing comes second, so if `onApply` throws the dialog stays open with the entries intact.
  function apply(security: DocumentSecurity | null) {
    onApply(security);
    onClose();
  }

  // `checked` runs before `apply`, as its argument. When it throws, nothing is applied, the dialog
  // stays open and `attempt` supplies the reason shown as `trouble`. Choosing a plan goes through
  // `choosePlan` and may fail in the same way, whereas saving one only calls `setPlan`, since the
  // form already holds those settings.
  return (
    <Dialog
      title={t('Protection par mot de passe')}
      size="medium"
      onClose={onClose}
      answer={{ label: t('Appliquer'), give: () => attempt(() => apply(choices.checked())) }}
      aside={
        <>
          {value && <Button onClick={() => apply(null)}>{t('Supprimer la protection')}</Button>}
          <Trouble>{trouble}</Trouble>
        </>
      }
    >
      <p className="hint">
        {t('Chiffrement appliqué à l’enregistrement. Conservez vos mots de passe : ils ne peuvent pas être retrouvés.')}
      </p>
      {notes}
      <PlanChoice
        plans={choices.plans}
        chosen={choices.chosen}
        form={choices.form}
        onChoose={id => attempt(() => choices.choosePlan(id))}
        onSaved={choices.setPlan}
        attempt={attempt}
      />
      <PasswordSection choices={choices} />
      <EncryptionSection choices={choices} />
      <SummarySection choices={choices} />
    </Dialog>
  );
}

/** What the protection will allow, in words. */
function SummarySection({ choices: { value, form, hasOpenPassword } }: { choices: ProtectionChoices }) {
  // `value` is needed beside the form for the warning at the end, which compares the new settings
  // with the protection in force.
  const { restrict, permissions } = form;
  // Either restricted rights or an opening password is enough to count as protection. With
  // neither, the chosen algorithm has no bearing and a single line says so. Otherwise the summary
  // is given the algorithm that will be used, which can differ from the one picked. Each line also
  // serves as its own key, so no two may be alike.
  const summary =
    restrict || hasOpenPassword
      ? protectionSummary({ openPassword: hasOpenPassword, restrict, permissions, algorithm: usedAlgorithm(form) })
      : [t('Aucune protection.')];
  return (
    <Section icon="eye" title={t('Récapitulatif')}>
      <ul className="protection-summary">
        {summary.map(line => (
          <li key={line}>{line}</li>
        ))}
      </ul>
      {losesOwnerPassword(form, value) && (
        <Trouble>
          {t(
            'Ce fichier a aussi un mot de passe propriétaire, qui n’est pas connu ici. Avec ces réglages il ne vaudra plus : pour le garder, restreignez les droits et saisissez-le.',
          )}
        </Trouble>
      )}
    </Section>
  );
}
