import { useState } from 'react';
import type { HandwrittenSignature } from '../../../../core/signing/looks';
import { t } from '../../../i18n';
import { Button, IconButton } from '../../kit/controls/Button';
import { InlineField } from '../../kit/controls/InlineField';

export interface KeptSignaturesProps {
  signatures: readonly HandwrittenSignature[];
  /** Undefined while there is no page for one. */
  onUse?: ((id: string) => void) | undefined;
  onDelete(id: string): void;
  onRename(id: string, label: string): void;
  onDefault(id: string): void;
}

export function KeptSignatures({ signatures, onUse, onDelete, onRename, onDefault }: KeptSignaturesProps) {
  const [renaming, setRenaming] = useState<string | null>(null);
  if (!signatures.length) return <p className="hint">{t('Aucune pour l’instant.')}</p>;

  function rename({ id, label }: HandwrittenSignature, typed = '') {
    setRenaming(null);
    const name = typed.trim();
    if (name && name !== label) onRename(id, name);
  }
  return (
    <ul className="kept-signatures">
      {signatures.map(signature => {
        const { id, label, base64, default: isDefault = false } = signature;
        const picture = <img src={`data:image/png;base64,${base64}`} alt="" />;
        const use = t('{label} — apposer cette signature (cliquer ensuite sur la page)', { label });
        return (
          <li key={id}>
            {onUse ? (
              <Button kind="plain" aria-label={use} title={use} onClick={() => onUse(id)}>
                {picture}
              </Button>
            ) : (
              picture
            )}
            {renaming === id ? (
              <InlineField label={t('Nouveau nom')} text={label} onDone={name => rename(signature, name)} />
            ) : (
              <span className="spacer">{label}</span>
            )}
            <IconButton
              icon="rename"
              label={t('Renommer « {label} »', { label })}
              title={t('Renommer')}
              onClick={() => setRenaming(id)}
            />
            <IconButton
              icon={isDefault ? 'starFilled' : 'star'}
              label={t('Choisir « {label} » comme signature par défaut', { label })}
              title={isDefault ? t('Signature par défaut') : t('Choisir comme signature par défaut')}
              aria-pressed={isDefault}
              onClick={() => onDefault(id)}
            />
            <IconButton
              icon="delete"
              label={t('Supprimer « {label} »', { label })}
              title={t('Supprimer')}
              onClick={() => onDelete(id)}
            />
          </li>
        );
      })}
    </ul>
  );
}
