/*
 * Picks the settings dialog that belongs to a batch operation and renders it with that operation's
 * current option. Each dialog is reached through a dynamic import wrapped by `lateDialog`, so its
 * module is only asked for by that loader. All entries share one contract of value, `onApply` and
 * `onClose`, which lets a single component serve them all. What a dialog applies goes back to the
 * caller typed for the id it passed.
 */
import type { BatchChoices, SequenceSettings } from '../../../../core/batch/sequence';
import { t } from '../../../i18n';
import { lateDialog } from '../../kit/dialogs/lateDialog';

/** Operations that have a dialog of their own. */
export type Options = Pick<
  SequenceSettings,
  'insertPages' | 'headerFooter' | 'watermark' | 'overlay' | 'stamp' | 'sanitize'
> &
  Pick<BatchChoices, 'security' | 'signature'>;
export type OptionId = keyof Options;

interface DialogProps<Value> {
  value: Value | null;
  /** Null when it is not to be done. */
  onApply(value: Value | null): void;
  onClose(): void;
}

/**
 * Maps over each OptionId, so a key added to Options doesn't compile until a dialog is given for
 * it.
 */
type Dialogs = { [Id in OptionId]: React.ComponentType<DialogProps<NonNullable<Options[Id]>>> };

const SanitizeDialog = lateDialog(async () => ({
  default: (await import('../../cleaning/SanitizeDialog')).SanitizeDialog,
}));

const DIALOGS: Dialogs = {
  insertPages: lateDialog(async () => ({ default: (await import('./InsertPagesDialog')).InsertPagesDialog })),
  headerFooter: lateDialog(async () => ({
    default: (await import('../../decorations/headerFooter/HeaderFooterDialog')).HeaderFooterDialog,
  })),
  watermark: lateDialog(async () => ({
    default: (await import('../../decorations/watermark/WatermarkDialog')).WatermarkDialog,
  })),
  overlay: lateDialog(async () => ({
    default: (await import('../../decorations/letterhead/OverlayDialog')).OverlayDialog,
  })),
  stamp: lateDialog(async () => ({ default: (await import('./BatchStampDialog')).BatchStampDialog })),
  // An adapter: SanitizeDialog wants undefined instead of null for no value, and calls its
  // callback `onSanitize`.
  sanitize: ({ value, onApply, onClose }) => (
    <SanitizeDialog
      value={value ?? undefined}
      actionLabel={t('Appliquer')}
      note={t('Appliqué à chaque fichier du lot.')}
      onSanitize={onApply}
      onClose={onClose}
    />
  ),
  security: lateDialog(() => import('../../protection/ProtectionDialog')),
  signature: lateDialog(async () => ({ default: (await import('../../signing/dialog/SignerDialog')).SignerDialog })),
};

interface OptionDialogProps<Id extends OptionId> {
  id: Id;
  options: Options;
  onApply(option: Options[Id]): void;
  onClose(): void;
}

export function OptionDialog<Id extends OptionId>({ id, options, onApply, onClose }: OptionDialogProps<Id>) {
  // TypeScript can't link `DIALOGS[id]` to `options[id]` for a generic Id, so the value is widened
  // to unknown and cast back in `onApply`. The casts hold because both lookups use the same id.
  const Dialog = DIALOGS[id] as React.ComponentType<DialogProps<unknown>>;
  return <Dialog value={options[id]} onApply={option => onApply(option as Options[Id])} onClose={onClose} />;
}
