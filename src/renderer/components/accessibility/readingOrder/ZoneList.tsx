/*
 * Lists the zones of a page in reading order, with buttons to select, retype, move and remove each
 * one. The order of the array is the order of reading, and ranks are counted from it at each
 * change. Keys and clicks change the shared state through `changeZones` or the helpers on top of
 * it; the list is then drawn at once, so that the focus can be put on a row in its new place. The
 * selected row also holds the details of its zone.
 */
import './readingZones.css';
import { type KeyboardEvent, type MouseEvent, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { type ReadingZone, ZONE_TYPES, type ZoneType } from '../../../../core/accessibility/zones/readingZone';
import { moveZone, setZoneType, zoneTypeLabel } from '../../../../core/accessibility/zones/readingZones';
import { t } from '../../../i18n';
import { changeZone, changeZones } from '../../../state/readingZones';
import { placedOn, selection } from '../../../state/selection';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { Button, IconButton } from '../../kit/controls/Button';
import { pressable } from '../../kit/controls/buttonBar';
import { Select } from '../../kit/controls/fields';
import { useRowMoves } from '../../kit/gestures/useRowMoves';
import { LongList } from '../../kit/lists/LongList';
import { removeZone, selectZone } from './editZones';
import { ZoneDetails } from './ZoneDetails';
import { zoneTitle } from './zoneTitle';

const ROW_HEIGHT = 30;

/**
 * Built once for all rows; each select shows either this array or the one entry for its own type.
 */
const TYPES = ZONE_TYPES.map(value => ({ value, label: zoneTypeLabel(value) }));

interface ZoneRow {
  key: string;
  likelyHeight: number;
  zone: ReadingZone;
  /** From 1. */
  rank: number;
}

/**
 * Ids are escaped, since they stand inside a quoted selector. Without an id, or if the row is not
 * drawn, there is no element and the callers focus nothing.
 */
const controlIn = (list: Element | null, id: string | undefined, control: string) =>
  id ? list?.querySelector<HTMLElement>(`[data-row="${CSS.escape(id)}"] ${control}`) : undefined;

export function ZoneList({ pageId, zones }: { pageId: string; zones: readonly ReadingZone[] }) {
  const app = useAppWindow();
  // With several zones selected, the first one alone opens its details; with none this is
  // undefined and no row is current.
  const [selected] = useSlice(selection, placedOn('readingZones', pageId));
  // Remembers across clicks which zone is being moved, for the row under a still pointer changes
  // after each move.
  const meantZone = useRowMoves<string>();
  const rows = useMemo(
    () => zones.map((zone, at): ZoneRow => ({ key: zone.id, likelyHeight: ROW_HEIGHT, zone, rank: at + 1 })),
    [zones],
  );

  /** Of the lines alone: fields in them have the same keys. */
  function takeKey(press: KeyboardEvent<HTMLElement>) {
    const { key, target, currentTarget, ctrlKey, altKey, shiftKey } = press;
    const line = (target as HTMLElement).closest('.zone-line');
    // A press outside a line, as in the description field, finds no row: `at` is -1, `zones[-1]`
    // is undefined and the key keeps its usual effect.
    const at = zones.findIndex(({ id }) => id === line?.closest<HTMLElement>('[data-row]')?.dataset.row);
    const zone = zones[at];
    if (!zone || ctrlKey || altKey || shiftKey) return;
    // At the ends there is no neighbour: ArrowUp on the first zone gives undefined, falls through
    // to the last branch and is left to the browser.
    const steps = { ArrowUp: zones[at - 1], ArrowDown: zones[at + 1], Home: zones[0], End: zones.at(-1) };
    let next = steps[key as keyof typeof steps];
    if (next) {
      const reached = next;
      // Drawn before the focus moves, so that the row is looked up in the list as it is after the
      // selection.
      flushSync(() => selectZone(app, pageId, reached));
    } else if (key === 'Delete') {
      // Chosen from the zones as they were before the removal: of A, B and C, removing B leads to
      // C, and removing C leads to B. The last zone of a page leaves nothing to focus.
      next = zones[at + 1] ?? zones[at - 1];
      // Removal may empty the selection; the neighbour then gets the focus without being selected.
      flushSync(() => removeZone(app, pageId, zone.id));
    } else return;
    press.preventDefault();
    controlIn(currentTarget, next?.id, '.zone-line')?.focus();
  }

  /** The button keeps the focus, though its row is put elsewhere. */
  function move(zone: ReadingZone, by: 1 | -1, click: MouseEvent<HTMLElement>) {
    // A second click at the same place can land on the button of another row; the id of the zone
    // moved first is then used in place of `zone.id`.
    const id = meantZone(zone.id, by, click);
    // Looked up before the change, while the clicked button is surely still in the list.
    const list = click.currentTarget.closest('.zone-list');
    flushSync(() => changeZones(app, pageId, zones => moveZone(zones, id, by)));
    // The view stays where it is, so that the next click of a still pointer hits the same spot.
    controlIn(list, id, by < 0 ? '.earlier' : '.later')?.focus({ preventScroll: true });
  }

  return (
    <LongList
      role="list"
      className="zone-list"
      rows={rows}
      selectedKey={selected}
      arrangement={pageId}
      onKeyDown={takeKey}
    >
      {({ zone, rank }) => (
        // biome-ignore lint/a11y/useSemanticElements: its list draws only what is near the view
        <div
          role="listitem"
          aria-posinset={rank}
          aria-setsize={zones.length}
          className={classes('zone-item', `zone-${zone.type}`)}
        >
          <div className="zone-head">
            <Button
              kind="plain"
              className="zone-line"
              aria-label={zoneTitle(rank, zone)}
              aria-current={zone.id === selected || undefined}
              onClick={() => selectZone(app, pageId, zone)}
            >
              <b className="zone-rank">{rank}</b>
            </Button>
            <TypeSelect
              label={t('Type de la zone {n}', { n: rank })}
              type={zone.type}
              onChange={type => changeZone(app, pageId, zone.id, zone => setZoneType(zone, type))}
            />
            <MoveButton
              label={t('Lire plus tôt')}
              sign="↑"
              className="earlier"
              canMove={rank > 1}
              onMove={click => move(zone, -1, click)}
            />
            <MoveButton
              label={t('Lire plus tard')}
              sign="↓"
              className="later"
              canMove={rank < zones.length}
              onMove={click => move(zone, 1, click)}
            />
            <IconButton
              icon="dismiss"
              label={t('Supprimer la zone')}
              onClick={() => removeZone(app, pageId, zone.id)}
            />
          </div>
          {zone.id === selected && <ZoneDetails key={zone.id} pageId={pageId} zone={zone} />}
        </div>
      )}
    </LongList>
  );
}

interface TypeSelectProps {
  label: string;
  type: ZoneType;
  onChange(type: ZoneType): void;
}

/** The list gets its choices once it is reached: with those of all rows, a page with many zones would come late. */
function TypeSelect({ label, type, onChange }: TypeSelectProps) {
  // Never goes back to false: once reached, the select keeps all its choices. Until then it holds
  // its current type alone, which is enough to show the value.
  const [isReached, setReached] = useState(false);
  const reach = () => setReached(true);
  return (
    <Select
      aria-label={label}
      value={type}
      options={isReached ? TYPES : TYPES.filter(({ value }) => value === type)}
      onChange={onChange}
      onPointerEnter={reach}
      onFocus={reach}
    />
  );
}

interface MoveButtonProps {
  label: string;
  sign: string;
  className: string;
  canMove: boolean;
  onMove(click: MouseEvent<HTMLElement>): void;
}

const MoveButton = ({ label, sign, className, canMove, onMove }: MoveButtonProps) => (
  <Button
    kind="plain"
    className={classes('icon', className)}
    title={label}
    aria-label={label}
    {...pressable(canMove, onMove)}
  >
    {sign}
  </Button>
);
