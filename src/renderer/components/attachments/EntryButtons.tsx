/*
 * Draws the chosen actions of an entry as icon buttons. Clicks and double clicks end here, because
 * the row around them opens its entry on a double click.
 */
import { IconButton } from '../kit/controls/Button';
import type { EntryActions } from './entryActions';

/**
 * Indexed by the keys of `EntryActions`, so a new action needs an icon here to compile.
 */
const ICONS = { open: 'open', describe: 'edit', rename: 'rename', save: 'saveAs', remove: 'delete' } as const;

interface EntryButtonsProps {
  actions: EntryActions;
  /** In their order. */
  shown: readonly (keyof EntryActions)[];
  tabIndex: number;
}

export const EntryButtons = ({ actions, shown, tabIndex }: EntryButtonsProps) =>
  shown.map(key => {
    const { label, enabled, run } = actions[key];
    return (
      <IconButton
        key={key}
        icon={ICONS[key]}
        label={label}
        disabled={!enabled}
        tabIndex={tabIndex}
        onClick={click => {
          click.stopPropagation();
          void run();
        }}
        onDoubleClick={click => click.stopPropagation()}
      />
    );
  });
