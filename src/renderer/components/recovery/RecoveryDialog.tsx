import './RecoveryDialog.css';
import { useEffect, useState } from 'react';
import type { RecoveryEntry } from '../../../bridge/recovery';
import { folderOf } from '../../../shared/fileName';
import { locale, t } from '../../i18n';
import { Button } from '../kit/controls/Button';
import { Dialog } from '../kit/dialogs/Dialog';
import { askConfirm } from '../kit/dialogs/prompts';

interface RecoveryDialogProps {
  list(): Promise<RecoveryEntry[]>;
  onOpen(entries: readonly RecoveryEntry[]): void;
  onDiscard(entry: RecoveryEntry): Promise<void>;
  onClose(): void;
}

function factsOf({ savedAt, pageCount, protected: isProtected }: RecoveryEntry) {
  const date = new Date(savedAt);
  const when = t('{toLocaleDateString} à {toLocaleTimeString}', {
    toLocaleDateString: date.toLocaleDateString(locale),
    toLocaleTimeString: date.toLocaleTimeString(locale, { hour: '2-digit', minute: '2-digit' }),
  });
  return [
    !Number.isNaN(date.getTime()) && t('Copie du {when}', { when }),
    t('{n} page(s)', { n: pageCount }),
    isProtected && t('protégé par mot de passe'),
  ]
    .filter(Boolean)
    .join(', ');
}

export default function RecoveryDialog({ list, onOpen, onDiscard, onClose }: RecoveryDialogProps) {
  const [found, setFound] = useState<readonly RecoveryEntry[]>();
  const [error, setError] = useState('');
  useEffect(() => {
    list().then(setFound, failure => {
      setFound([]);
      setError(failure.message);
    });
  }, [list]);
  const entries = found ?? [];
  const { length } = entries;

  async function discard(entry: RecoveryEntry) {
    const agrees = await askConfirm({
      title: t('Supprimer la copie de récupération'),
      message: t(
        'Supprimer définitivement la copie de récupération de « {name} » ? Les modifications qu’elle contient seront perdues.',
        { name: entry.name },
      ),
      confirm: t('Supprimer'),
    });
    if (!agrees) return;
    await onDiscard(entry).then(
      () => setFound(before => before?.filter(other => other !== entry)),
      failure => setError(failure.message),
    );
  }

  const opening = length > 0 && {
    closeLabel: t('Plus tard'),
    answer: { label: length > 1 ? t('Tout ouvrir') : t('Ouvrir'), give: () => onOpen(entries) },
  };
  return (
    <Dialog title={t('Récupération automatique')} size={length ? 'medium' : 'small'} onClose={onClose} {...opening}>
      <p>
        {!found && t('Recherche des documents à récupérer…')}
        {found && length === 0 && t('Aucun document à récupérer.')}
        {length === 1 &&
          t(
            'Ostrel PDF s’est arrêté alors que ce document avait des modifications non enregistrées. Voici son dernier état enregistré automatiquement.',
          )}
        {length > 1 &&
          t(
            'Ostrel PDF s’est arrêté alors que ces documents avaient des modifications non enregistrées. Voici leur dernier état enregistré automatiquement.',
          )}
      </p>
      {entries.map(entry => (
        <fieldset key={entry.key} className="recovery-copy" aria-label={entry.name}>
          <div className="copyable">
            <strong>{entry.name}</strong>
            <p className="hint">{factsOf(entry)}</p>
            <p className="hint" title={entry.location}>
              {entry.location ? folderOf(entry.location) : t('Document jamais enregistré')}
            </p>
          </div>
          {length > 1 && <Button onClick={() => onOpen([entry])}>{t('Ouvrir')}</Button>}
          <Button onClick={() => discard(entry)}>{t('Supprimer')}</Button>
        </fieldset>
      ))}
      {length > 0 && (
        <p className="hint">
          {t(
            'Un document récupéré s’ouvre comme modifié : enregistrez-le pour garder ses modifications. « Plus tard » garde les copies (Fichier → Récupérer des documents).',
          )}
        </p>
      )}
      {error && (
        <p className="trouble" role="alert">
          {error}
        </p>
      )}
    </Dialog>
  );
}
