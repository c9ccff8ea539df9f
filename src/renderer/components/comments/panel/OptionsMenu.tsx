import type { CommandId } from '../../../commands';
import { t } from '../../../i18n';
import { commentsUi } from '../../../state/comments/comments';
import { useCommand, useSlice } from '../../../window/hooks';
import type { MenuEntry } from '../../kit/menus/Menu';
import { MenuButton } from '../../kit/menus/MenuButton';

function useEntry(id: CommandId, label: string): MenuEntry {
  const { enabled, title, run } = useCommand(id);
  return { label, title, disabled: !enabled, onClick: run };
}

interface OptionsMenuProps {
  onFold(): void;
  onUnfold(): void;
}

export function OptionsMenu({ onFold, onUnfold }: OptionsMenuProps) {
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
  return (
    <MenuButton
      label={t('Options')}
      title={t('Options : importer, exporter, résumé, masquer les commentaires')}
      items={entries}
    />
  );
}
