import './CertificateProtectionDialog.css';
import { useState } from 'react';
import type { CertificateProtection } from '../../../../core/pdf/encryption/certificateProtection';
import { ALL_PERMISSIONS } from '../../../../core/pdf/encryption/permissions';
import { shortAlgorithm } from '../../../../core/protection/plans/labels';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { EndsSignatures } from '../EndsSignatures';
import { confirmSigners } from './confirmSigners';
import { hasAllRights, nameOf, rightsText, SCOPE_LABELS } from './describe';
import { PlanBox } from './PlanBox';
import { type RecipientSources, RecipientsStep } from './RecipientsStep';
import { type PeopleSettings, SettingsStep } from './SettingsStep';
import { Shortcomings } from './Shortcomings';

interface CertificateProtectionDialogProps extends RecipientSources {
  value: CertificateProtection | null;
  /** The document is protected by password now. */
  hasPassword: boolean;
  /** Fails with a sentence when the plan can't be kept. */
  onSavePlan(name: string, description: string, protection: CertificateProtection): 'replaced' | 'added';
  /** `value` itself when nothing was changed. */
  onApply(protection: CertificateProtection | null): void;
  onClose(): void;
}

const STEPS = [t('1. Destinataires'), t('2. Réglages'), t('3. Récapitulatif')];
const LAST = STEPS.length - 1;

/** For whom a document is encrypted, and what they may do with it. */
export function CertificateProtectionDialog(props: CertificateProtectionDialogProps) {
  const { value, hasPassword, onSavePlan, onApply, onClose, ...sources } = props;
  const [step, setStep] = useState(0);
  const [recipients, setRecipients] = useState(value?.recipients ?? []);
  const [settings, setSettings] = useState<PeopleSettings>({
    permissions: value?.permissions ?? ALL_PERMISSIONS,
    algorithm: value?.algorithm ?? 'AES-256',
    scope: value?.scope ?? 'all',
  });
  const [confirmed] = useState(() => new Set(value?.recipients.map(({ der }) => der)));
  const { permissions, algorithm, scope } = settings;
  const reopened = value?.reopened;
  /** The recipients of the file are not known, and so it can't be encrypted for them in another way. */
  const unchanged = recipients.length ? undefined : reopened;
  const protection: CertificateProtection = compact({
    recipients,
    permissions,
    algorithm: algorithm === 'AES-128' ? algorithm : undefined,
    scope: scope === 'all' ? undefined : scope,
  });

  /** Asks once for each whose certificate only signs. Without the user's consent it leads back to the recipients. */
  async function confirmRecipients() {
    const isSure = await confirmSigners(recipients.filter(({ der }) => !confirmed.has(der)));
    if (isSure) for (const { der } of recipients) confirmed.add(der);
    else setStep(0);
    return isSure;
  }

  async function finish() {
    if (!(await confirmRecipients())) return;
    onApply(unchanged ? value : protection);
    onClose();
  }

  function remove() {
    onApply(null);
    onClose();
  }

  const isLast = step === LAST;
  return (
    <Dialog
      // Each step has the focus anew, and its title is read out.
      key={step}
      title={t('Chiffrement par certificat — {step}', { step: STEPS[step] })}
      size="medium"
      className="certificate-protection"
      stays
      onClose={onClose}
      aside={
        <>
          {value && <Button onClick={remove}>{t('Supprimer la protection')}</Button>}
          {step > 0 && <Button onClick={() => setStep(step - 1)}>{t('Précédent')}</Button>}
        </>
      }
      answer={{
        label: isLast ? t('Terminer') : t('Suivant'),
        give: isLast ? finish : () => setStep(step + 1),
        refusal: !recipients.length && !reopened && t('Ajoutez au moins un destinataire.'),
      }}
    >
      {step === 0 && (
        <RecipientsStep
          {...sources}
          recipients={recipients}
          permissions={permissions}
          reopened={!!reopened}
          onChange={setRecipients}
        />
      )}
      {step === 1 &&
        (unchanged ? (
          <p>
            {t(
              'Les droits, les parties chiffrées et l’algorithme restent ceux que l’auteur du document a choisis. Pour les changer, revenez à l’étape 1 et ajoutez les certificats de toutes les personnes qui doivent ouvrir le document.',
            )}
          </p>
        ) : (
          <SettingsStep
            settings={settings}
            bindsAll={!recipients.some(hasAllRights)}
            onChange={change => setSettings({ ...settings, ...change })}
          />
        ))}
      {isLast && (
        <>
          <ul className="summary">
            {unchanged && <li>{t('Destinataires d’origine du document (inchangés).')}</li>}
            {recipients.map(recipient => (
              <li key={recipient.der}>
                <strong>{nameOf(recipient)}</strong>
                <Shortcomings recipient={recipient} />
                {t(' : {rights}', { rights: rightsText(recipient.permissions ?? permissions) })}
                {recipient.permissions && t(' (droits propres)')}
              </li>
            ))}
          </ul>
          <p>
            {t('Parties chiffrées :')} {SCOPE_LABELS[unchanged?.scope ?? scope]}
            <br />
            {t('Chiffrement :')} {shortAlgorithm(unchanged?.algorithm ?? algorithm)}
          </p>
          <p className="hint">
            {t('La protection est appliquée à l’enregistrement du document.')}{' '}
            {hasPassword && t('Elle remplacera celle par mot de passe.')}
          </p>
          <EndsSignatures />
          {!unchanged && scope !== 'attachments' && !recipients.some(hasAllRights) && (
            <p className="trouble" role="status">
              {t(
                'Êtes-vous dans cette liste ? Sinon, une fois le document fermé, vous ne pourrez plus l’ouvrir : ajoutez votre certificat à l’étape 1.',
              )}
            </p>
          )}
          {recipients.length > 0 && (
            <PlanBox
              onSave={async (name, description) =>
                (await confirmRecipients()) && onSavePlan(name, description, protection)
              }
            />
          )}
        </>
      )}
    </Dialog>
  );
}
