/*
 * Shows one recipient as a list item, with a checkbox for rights of his own and a button that
 * removes him. It holds no state: each change builds a new recipient and hands it to the parent.
 * While he has no permissions of his own, the common ones apply and the checks stay hidden.
 */
import { useId } from 'react';
import type { CertificateRecipient } from '../../../../core/pdf/encryption/certificateProtection';
import type { Permissions } from '../../../../core/pdf/encryption/permissions';
import { t } from '../../../i18n';
import { IconButton } from '../../kit/controls/Button';
import { Checkbox } from '../../kit/controls/fields';
import { PermissionChecks } from '../PermissionChecks';
import { issuedText, nameOf } from './describe';
import { Shortcomings } from './Shortcomings';

interface RecipientEntryProps {
  recipient: CertificateRecipient;
  /** The permissions of all, with which his own begin. */
  permissions: Permissions;
  onChange(recipient: CertificateRecipient): void;
  onRemove(): void;
}

export function RecipientEntry({ recipient, permissions, onChange, onRemove }: RecipientEntryProps) {
  const { email, permissions: own } = recipient;
  // The checkbox and the button read the same in each entry, so they point to the name to tell a
  // screen reader whose they are.
  const nameId = useId();

  function giveOwn(hasOwn: boolean) {
    // Takes the key out altogether, since a recipient without permissions is one who follows the
    // common ones.
    const { permissions: _former, ...others } = recipient;
    // His own rights start as those common at this moment; later changes to the common ones no
    // longer reach him.
    onChange(hasOwn ? { ...others, permissions } : others);
  }

  return (
    <li>
      <div className="recipient-line">
        <div>
          <p className="copyable">
            <strong id={nameId}>{nameOf(recipient)}</strong>
            <Shortcomings recipient={recipient} />
            {email && ` <${email}>`} <span className="hint">{issuedText(recipient)}</span>
          </p>
        </div>
        <Checkbox
          label={t('Droits propres à ce destinataire')}
          aria-describedby={nameId}
          checked={!!own}
          onChange={giveOwn}
        />
        <IconButton icon="dismiss" label={t('Retirer ce destinataire')} aria-describedby={nameId} onClick={onRemove} />
      </div>
      {own && (
        <fieldset aria-labelledby={nameId} className="recipient-rights">
          <PermissionChecks value={own} onChange={permissions => onChange({ ...recipient, permissions })} />
        </fieldset>
      )}
    </li>
  );
}
