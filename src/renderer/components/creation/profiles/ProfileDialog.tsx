/*
 * Edits a creation profile on a copy of its own, which reaches the caller only through `onSave`.
 * The groups of fields and the inputs here report partial changes, and these are merged into the
 * copy. The full watermark, the header and footer and the protection each have a further dialog,
 * shown beside the main one, and give their value back the same way. Passwords take one more step:
 * a protection goes through `keepSecurity` first, and only what that returns enters the profile.
 * Failures of saving or of keeping a protection appear in the main dialog.
 */
import './ProfileDialog.css';
import { type ReactNode, useState } from 'react';
import type { CreationProfile, ProfileSecurity } from '../../../../core/creationProfiles/profile';
import type { DocumentSecurity } from '../../../../core/protection/security';
import { t } from '../../../i18n';
import { HeaderFooterDialog } from '../../decorations/headerFooter/HeaderFooterDialog';
import { headerFooterSummary, watermarkSummary } from '../../decorations/summaries';
import { WatermarkDialog } from '../../decorations/watermark/WatermarkDialog';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Field, Row, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import ProtectionDialog from '../../protection/ProtectionDialog';
import { OpeningFields, PropertyFields, QualityFields } from './ProfileFields';
import { editedSecurity, securitySummary } from './profileSecurity';

interface ProfileDialogProps {
  /** With the id and name that it is to have. */
  profile: CreationProfile;
  /** Hides the passwords of a protection; null where the system can't. */
  keepSecurity(security: DocumentSecurity): Promise<ProfileSecurity | null>;
  /** Fails with a sentence when it can't be kept; then the dialog stays. */
  onSave(profile: CreationProfile): Promise<void>;
  onClose(): void;
}

/**
 * The names are also fields of the profile, so one value tells both which dialog to show and which
 * field to clear.
 */
type OwnDialog = 'watermarkFull' | 'headerFooter' | 'security';

/**
 * `profile` only gives the starting value: another one passed while the dialog is mounted doesn't
 * replace what is being edited. The object is also what the copy is compared with, to know whether
 * something was changed.
 */
export default function ProfileDialog({ profile, keepSecurity, onSave, onClose }: ProfileDialogProps) {
  const [edited, setEdited] = useState(profile);
  // Holds one name, so at most one of the further dialogs is shown at a time; undefined shows
  // none.
  const [dialog, setDialog] = useState<OwnDialog>();
  const { trouble, attempt } = useAttempt();
  // A profile may lack these fields; absent counts as null, the one value that `OptionalSetting`
  // takes for "not there".
  const { watermarkFull = null, headerFooter = null, security = null } = edited;
  // Merges into the latest state rather than into the one of this render, so a change that arrives
  // after a wait, as from `applySecurity`, keeps what was typed meanwhile. Each call makes a new
  // object, so the dialog counts as changed even when a name is typed back as it was.
  const change = (changed: Partial<CreationProfile>) => setEdited(edited => ({ ...edited, ...changed }));
  const closeDialog = () => setDialog(undefined);
  // Used both for the refusal and for saving, while the input keeps the text as typed: " Devis "
  // is saved as "Devis", and a name of blanks alone is refused.
  const name = edited.name.trim();

  // Takes null to remove the protection. Otherwise the passwords are hidden first, and when that
  // is impossible the error is thrown before `change`, so the profile keeps the protection it had.
  const applySecurity = (security: DocumentSecurity | null) =>
    attempt(async () => {
      // Null passes through without calling `keepSecurity`, so the check below fails only for a
      // protection that was really asked for.
      const kept = security && (await keepSecurity(security));
      if (security && !kept)
        throw new Error(
          t(
            'Le chiffrement de Windows n’est pas disponible : la protection ne peut pas être enregistrée dans le profil.',
          ),
        );
      change({ security: kept });
    });
  // Editing only opens the dialog, and the field changes once that applies a value; removing
  // writes null at once, without asking.
  const optional = (field: OwnDialog, label: string, summary: string | null, title?: string) => (
    <OptionalSetting
      {...{ label, summary, title }}
      onEdit={() => setDialog(field)}
      onRemove={() => change({ [field]: null })}
    />
  );

  return (
    <>
      <Dialog
        title={t('Profil de création')}
        size="medium"
        className="dialog-columns"
        stays={edited !== profile}
        answer={{
          label: t('Enregistrer'),
          // The trimmed name replaces the typed one. Closing is left to the caller, so a failed
          // save leaves the edits in place.
          give: () => attempt(() => onSave({ ...edited, name })),
          refusal: !name && t('Donnez un nom au profil.'),
        }}
        aside={<Trouble>{trouble}</Trouble>}
        onClose={onClose}
      >
        <div>
          <Field label={t('Nom')}>
            <input
              type="text"
              autoFocus
              value={edited.name}
              onChange={({ target }) => change({ name: target.value })}
            />
          </Field>
          <QualityFields profile={edited} onChange={change} />
          <OpeningFields profile={edited} onChange={change} />
        </div>
        <div>
          <PropertyFields profile={edited} onChange={change} />
          <Section icon="text" title={t('Filigrane, en-tête et pied de page')}>
            <Field label={t('Texte')}>
              <input
                type="text"
                placeholder={t('vide : aucun (ex. CONFIDENTIEL)')}
                value={edited.watermark}
                onChange={({ target }) => change({ watermark: target.value })}
              />
            </Field>
            {optional(
              'watermarkFull',
              t('Filigrane complet (texte ou image, position, opacité)'),
              watermarkFull && watermarkSummary(watermarkFull),
            )}
            {optional('headerFooter', t('En-tête et pied de page'), headerFooter && headerFooterSummary(headerFooter))}
          </Section>
          <Section icon="lock" title={t('Protection')}>
            {optional(
              'security',
              t('Protéger par mot de passe'),
              security && securitySummary(security),
              t(
                'Les mots de passe sont gardés chiffrés par Windows pour votre session ; ils ne sont pas montrés à nouveau (Modifier… les redemande).',
              ),
            )}
          </Section>
        </div>
      </Dialog>
      {dialog === 'watermarkFull' && (
        <WatermarkDialog
          value={watermarkFull}
          onApply={watermarkFull => change({ watermarkFull })}
          onClose={closeDialog}
        />
      )}
      {dialog === 'headerFooter' && (
        <HeaderFooterDialog
          value={headerFooter}
          onApply={headerFooter => change({ headerFooter })}
          onClose={closeDialog}
        />
      )}
      {dialog === 'security' && (
        <ProtectionDialog value={security && editedSecurity(security)} onApply={applySecurity} onClose={closeDialog} />
      )}
    </>
  );
}

/**
 * `summary` does two things: its presence ticks the box and shows the button for changing the
 * setting, and its text is the hint beside the box. Ticking the box calls `onEdit`, unticking it
 * `onRemove`.
 */
interface OptionalSettingProps {
  label: ReactNode;
  title?: string | undefined;
  /** Null while the setting is not there. */
  summary: string | null;
  onEdit(): void;
  onRemove(): void;
}

/** The box of such a setting is ticked once its dialog has given it. */
const OptionalSetting = ({ label, title, summary, onEdit, onRemove }: OptionalSettingProps) => (
  <Row>
    <Checkbox
      label={label}
      title={title}
      checked={summary !== null}
      onChange={wanted => (wanted ? onEdit() : onRemove())}
    />
    {summary !== null && (
      <>
        <span className="hint">{summary}</span>
        <Button onClick={onEdit}>{t('Modifier…')}</Button>
      </>
    )}
  </Row>
);
