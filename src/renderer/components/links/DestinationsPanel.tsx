import './BookmarksPanel.css';
import './DestinationsPanel.css';
import { type KeyboardEvent, useId, useMemo } from 'react';
import type { PlacedDestination } from '../../../core/links/namedDestinations';
import { t } from '../../i18n';
import type { IconName } from '../../icons/Icon';
import type { DestinationOrder } from '../../state/links';
import { useAppWindow } from '../../window/hooks';
import { goToDestination } from '../actions/followLinks';
import { IconButton } from '../kit/controls/Button';
import { buttonBar, pressable } from '../kit/controls/buttonBar';
import { optionsOf, Select, Trouble } from '../kit/controls/fields';
import { InlineField } from '../kit/controls/InlineField';
import { LongList } from '../kit/lists/LongList';
import { PanelTitle } from '../kit/PanelTitle';
import { type DestinationList, useDestinationList } from './useDestinationList';

const ROW_HEIGHT = 24;

const ORDERS = optionsOf<DestinationOrder>({ name: t('par nom'), place: t('par emplacement') });

export default function DestinationsPanel() {
  const destinations = useDestinationList();
  const { sorted, trouble } = destinations;
  return (
    <div className="bookmarks-panel">
      <PanelTitle>{t('Destinations')}</PanelTitle>
      <Toolbar destinations={destinations} />
      <Trouble>{trouble}</Trouble>
      {sorted?.length ? (
        <Rows sorted={sorted} destinations={destinations} />
      ) : (
        <p className="hint">
          {sorted
            ? t('Aucune destination nommée. Affichez l’endroit voulu (ou sélectionnez un texte), puis cliquez sur +.')
            : t('Lecture…')}
        </p>
      )}
      <p className="hint">{t('Un lien d’un autre PDF peut viser une destination : « document.pdf#nom ».')}</p>
    </div>
  );
}

function Toolbar({ destinations }: { destinations: DestinationList }) {
  const { editable, selected, order, sort, add, startRenaming, remove } = destinations;
  const tools: [IconName, label: string, enabled: boolean, run: () => unknown][] = [
    [
      'plus',
      t('Nouvelle destination à l’endroit affiché (nommée d’après le texte sélectionné, s’il y en a)'),
      true,
      add,
    ],
    ['rename', t('Renommer (F2)'), !!selected, startRenaming],
    ['delete', t('Supprimer (Suppr)'), !!selected, remove],
  ];
  return (
    <div role="toolbar" aria-label={t('Destinations nommées')} className="bookmark-tools" {...buttonBar('horizontal')}>
      {tools.map(([icon, label, enabled, run]) => (
        <IconButton key={icon} icon={icon} label={label} {...pressable(editable && enabled, run)} />
      ))}
      <Select label={t('Trier')} value={order} options={ORDERS} onChange={sort} />
    </div>
  );
}

interface RowsProps {
  sorted: readonly PlacedDestination[];
  destinations: DestinationList;
}

/** One stop for Tab. A manual has tens of thousands of places. */
function Rows({ sorted, destinations }: RowsProps) {
  const app = useAppWindow();
  const { selected, renamed, order, select, pageNumberOf } = destinations;
  const rows = useMemo(
    () => sorted.map((destination, index) => ({ key: destination.name, likelyHeight: ROW_HEIGHT, destination, index })),
    [sorted],
  );
  const prefix = useId();
  const idOf = (index: number) => `${prefix}${index}`;
  const at = selected ? sorted.indexOf(selected) : -1;
  const goTo = (destination: PlacedDestination) => goToDestination(app, destination);
  const focusList = () => document.getElementById(prefix)?.focus();

  function takeKey(press: KeyboardEvent) {
    if (press.target !== press.currentTarget || press.ctrlKey || press.altKey || press.shiftKey) return;
    const selectAt = (index: number) => select((sorted[index] ?? selected)?.name);
    const actions: Record<string, (() => unknown) | undefined> = {
      ArrowUp: () => selectAt(Math.max(at - 1, 0)),
      ArrowDown: () => selectAt(at + 1),
      Home: () => selectAt(0),
      End: () => selectAt(sorted.length - 1),
      // Taken also without a selection: the window would take the key for the selected pages.
      Delete: destinations.remove,
      ...(selected && { Enter: () => goTo(selected), F2: destinations.startRenaming }),
    };
    const action = actions[press.key];
    if (!action) return;
    press.preventDefault();
    action();
  }

  return (
    <LongList
      id={prefix}
      role="listbox"
      tabIndex={0}
      aria-label={t('Destinations nommées')}
      aria-activedescendant={at < 0 ? undefined : idOf(at)}
      className="destination-list"
      rows={rows}
      selectedKey={selected?.name}
      arrangement={order}
      onKeyDown={takeKey}
    >
      {({ destination, index }) => {
        const { name, pageId } = destination;
        const number = pageNumberOf(pageId);
        return (
          // biome-ignore lint/a11y/useFocusableInteractive: the list has the focus, and names its active line
          // biome-ignore lint/a11y/useKeyWithClickEvents: the list has the keys
          <div
            id={idOf(index)}
            role="option"
            aria-selected={destination === selected}
            aria-posinset={index + 1}
            aria-setsize={sorted.length}
            className="destination"
            title={t('Double-clic pour aller à « {name} »', { name })}
            onClick={() => select(name)}
            onDoubleClick={() => name === renamed || goTo(destination)}
          >
            {name === renamed ? (
              <InlineField
                label={t('Nom de la destination')}
                text={name}
                onDone={(typed, byKey) => {
                  destinations.endRenaming(destination, typed);
                  if (byKey) focusList();
                }}
              />
            ) : (
              <span>{name}</span>
            )}
            <span className="hint">{number ? t('p. {number}', { number }) : '—'}</span>
          </div>
        );
      }}
    </LongList>
  );
}
