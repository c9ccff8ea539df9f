import type { PrintProfile, PrintSecurity } from '../../../core/printProfiles/printProfile';
import { PERMISSION_LABELS } from '../../../core/protection/plans/labels';
import type { DocumentSecurity } from '../../../core/protection/security';
import { Trouble } from '../../components/kit/controls/fields';
import { lang, t } from '../../i18n';
import { DialogSection } from './DialogSection';
import type { AskingPartProps } from './formPart';
import { fromTab } from './fromTab';

const ProtectionDialog = fromTab(async () => {
  const { default: Dialog } = await import('../../components/protection/ProtectionDialog');
  return (props: React.ComponentProps<typeof Dialog>) => <Dialog {...props} forProfile />;
});
const SignatureSection = fromTab(async () => (await import('./SignatureSection')).SignatureSection);

const STANDARDS: Record<PrintProfile['standard'], string> = { none: '', pdfa: 'PDF/A', pdfx: 'PDF/X' };

interface SecurityTabProps extends AskingPartProps {
  /** Passwords can be kept on this computer. */
  passwordsStored: boolean;
  forPrint: boolean;
}

export function SecurityTab({ passwordsStored, forPrint, ...part }: SecurityTabProps) {
  const { profile, change } = part;
  const { security, standard } = profile;
  const protect = (given: DocumentSecurity | null) => change({ security: given && profileSecurity(given) });
  return (
    <>
      <DialogSection
        icon="lock"
        title={t('Protection par mot de passe')}
        value={security}
        summary={security ? <Summary {...security} /> : t('Aucune protection.')}
        addLabel={t('Protéger…')}
        Dialog={ProtectionDialog}
        onChange={protect}
      >
        <Trouble>
          {security &&
            standard !== 'none' &&
            `${STANDARDS[standard]} ${t('interdit le mot de passe : la protection ne sera pas appliquée.')}`}
        </Trouble>
        <p className="hint">
          {passwordsStored
            ? t('Les mots de passe des profils sont enregistrés chiffrés par Windows, lisibles par votre seul compte.')
            : forPrint
              ? t(
                  'Les mots de passe ne peuvent pas être enregistrés sur ce poste : ils valent pour cette impression seulement.',
                )
              : t(
                  'Les mots de passe ne peuvent pas être enregistrés sur ce poste : donnez-les dans la fenêtre de chaque impression.',
                )}
        </p>
      </DialogSection>
      <SignatureSection {...part} />
    </>
  );
}

const profileSecurity = ({ userPassword, ownerPassword, permissions, algorithm }: DocumentSecurity): PrintSecurity => ({
  userPassword,
  ownerPassword,
  permissions,
  algorithm: algorithm === 'AES-128' ? algorithm : 'AES-256',
});

function Summary({ userPassword, permissions, algorithm }: PrintSecurity) {
  const granted = Object.entries(PERMISSION_LABELS).flatMap(([right, label]) =>
    permissions[right as keyof typeof PERMISSION_LABELS] ? withinSentence(t(label)) : [],
  );
  return (
    <>
      <p>
        {t('Mot de passe d’ouverture :')} {userPassword ? t('oui') : t('non')}
      </p>
      <p>
        {t('Autorisé :')} {granted.join(', ') || t('rien')}
      </p>
      <p>
        {t('Chiffrement :')} {algorithm}
      </p>
    </>
  );
}

/** German has capitals there too. */
const withinSentence = (text: string) => (lang === 'de' ? text : text.charAt(0).toLowerCase() + text.slice(1));
