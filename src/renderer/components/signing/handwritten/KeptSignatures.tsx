import { useState } from 'react';
import type { HandwrittenSignature } from '../../../../core/signing/looks';
import { t } from '../../../i18n';
import { IconButton } from '../../kit/controls/Button';
import { InlineField } from '../../kit/controls/InlineField';

interface KeptSignaturesProps {
  signatures: readonly HandwrittenSignature[];
  onDelete(id: string): void;
  onRename(id: string, label: string): void;
}

export function KeptSignatures({ signatures, onDelete, onRename }: KeptSignaturesProps) {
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
        const { id, label, base64 } = signature;
        return (
          <li key={id}>
            <img src={`data:image/png;base64,${base64}`} alt="" />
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
