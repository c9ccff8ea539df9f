import { useState } from 'react';
import type { CommandId } from '../../../commands';
import { t } from '../../../i18n';
import { commentsUi } from '../../../state/comments';
import { useCommand, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/Button';
import { ContextMenu, type MenuEntry } from '../../kit/Menu';

function useEntry(id: CommandId, label: string): MenuEntry {
  const { enabled, title, run } = useCommand(id);
  return { label, title, disabled: !enabled, onClick: run };
}

interface OptionsMenuProps {
  onFold(): void;
  onUnfold(): void;
}

export function OptionsMenu({ onFold, onUnfold }: OptionsMenuProps) {
  const [opener, setOpener] = useState<HTMLElement | null>(null);
  const hidden = useSlice(commentsUi, ui => ui.hidden);
  const entries = [
    useEntry('importComments', t('Importer des commentaires…')),
    useEntry('exportComments', t('Exporter les commentaires…')),
    useEntry('commentSummary', t('Résumé des commentaires…')),
    null,
    { label: t('Tout réduire'), onClick: onFold },
    { label: t('Tout développer'), onClick: onUnfold },
    null,
    useEntry(
      'hideComments',
      hidden ? t('Afficher les commentaires sur les pages') : t('Masquer les commentaires sur les pages'),
    ),
  ];
  const box = opener?.getBoundingClientRect();
  return (
    <>
      <Button
        kind="plain"
        title={t('Options : importer, exporter, résumé, masquer les commentaires')}
        aria-haspopup="menu"
        aria-expanded={!!opener}
        onClick={({ currentTarget }) => setOpener(opener ? null : currentTarget)}
      >
        {t('Options')} ▾
      </Button>
      {box && (
        <ContextMenu x={box.left} y={box.bottom + 2} button={opener} items={entries} onClose={() => setOpener(null)} />
      )}
    </>
  );
}
