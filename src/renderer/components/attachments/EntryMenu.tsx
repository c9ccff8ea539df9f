/*
 * Shows the actions of an entry as a context menu, in the order of their keys in `actions`.
 */
import { t } from '../../i18n';
import { ContextMenu } from '../kit/menus/Menu';
import type { EntryActions } from './entryActions';

interface EntryMenuProps {
  x: number;
  y: number;
  actions: EntryActions;
  onClose(): void;
}

/**
 * `place` carries the position and `onClose` on to the menu.
 */
export const EntryMenu = ({ actions, ...place }: EntryMenuProps) => (
  <ContextMenu
    {...place}
    items={Object.entries(actions).map(([key, { label, enabled, run }]) => ({
      label: key === 'open' ? t('Ouvrir') : label,
      disabled: !enabled,
      onClick: run,
    }))}
  />
);
