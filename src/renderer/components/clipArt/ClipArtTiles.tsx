import type { DragEvent, KeyboardEvent } from 'react';
import type { ClipArtItem } from '../../../bridge/clipArt';
import { extensionOf } from '../../../core/document/canOpenAttachment';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { focusedElement } from '../kit/keys/focus';
import { focusViewer } from '../kit/keys/viewerKeys';
import { TilePicture } from '../kit/lists/TilePicture';
import { drawClipArt } from './drawClipArt';
import { CLIP_ART_DRAG, nameOf } from './names';
import { shownName } from './systemImages';

interface TileEvents {
  api: Pick<Platform['clipArt'], 'read'>;
  disabled: boolean;
  /** A rectangle can be traced for them. */
  traces: boolean;
  onFocus(key: string): void;
  onInsert(item: ClipArtItem): void;
  onTrace(item: ClipArtItem): void;
  onMenu(item: ClipArtItem, at: { x: number; y: number }): void;
}

interface ClipArtTilesProps extends TileEvents {
  items: readonly ClipArtItem[];
  /** The key of the one at which Tab stops. */
  inHand: string;
}

export const keyOf = ({ category, name }: ClipArtItem) => `${category}/${name}`;

/** After a change that took the focus away with its tile. */
export function focusTile() {
  if (!focusedElement()) document.querySelector<HTMLElement>('.clip-art-tiles > [tabindex="0"]')?.focus();
}

/** One stop for Tab. The arrow keys go from picture to picture, and from row to row. */
export function ClipArtTiles({ items, inHand, ...events }: ClipArtTilesProps) {
  const current = items.find(item => keyOf(item) === inHand) ?? items[0];
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys go from picture to picture
    <div className="clip-art-tiles" onKeyDown={moveAmongTiles}>
      {items.map(item => (
        <ClipArtTile key={keyOf(item)} item={item} isCurrent={item === current} {...events} />
      ))}
    </div>
  );
}

function moveAmongTiles(press: KeyboardEvent) {
  const { key, ctrlKey, altKey, metaKey, shiftKey, currentTarget } = press;
  if (ctrlKey || altKey || metaKey || shiftKey) return;
  const tiles = [...currentTarget.children] as HTMLElement[];
  const at = tiles.indexOf(document.activeElement as HTMLElement);
  const inRow = tiles.filter(({ offsetTop }) => offsetTop === tiles[0]?.offsetTop).length;
  const steps: Readonly<Record<string, number>> = {
    ArrowLeft: at - 1,
    ArrowRight: at + 1,
    ArrowUp: at - inRow,
    ArrowDown: at + inRow,
    Home: 0,
    End: tiles.length - 1,
  };
  const to = steps[key];
  if (to === undefined || at < 0) return;
  press.preventDefault();
  tiles[to]?.focus();
}

function ClipArtTile({ item, isCurrent, ...events }: TileEvents & { item: ClipArtItem; isCurrent: boolean }) {
  const { api, disabled, traces, onFocus, onInsert, onTrace, onMenu } = events;
  const name = shownName(item);

  function drag({ dataTransfer, currentTarget }: DragEvent) {
    dataTransfer.setData(CLIP_ART_DRAG, JSON.stringify(item));
    dataTransfer.effectAllowed = 'copy';
    // The middle of the picture comes to lie under the pointer.
    const picture = currentTarget.querySelector('img');
    if (picture) dataTransfer.setDragImage(picture, picture.width / 2, picture.height / 2);
  }
  return (
    <button
      type="button"
      className="clip-art-tile"
      aria-label={nameOf(name)}
      title={
        traces
          ? t(
              '{name} — clic : poser sur la page ; glisser sur une page ; Maj + clic ou clic droit : tracer à la taille voulue',
              { name },
            )
          : t('{name} — clic : poser sur la page ; glisser sur une page ; clic droit : plus de choix', { name })
      }
      tabIndex={isCurrent ? 0 : -1}
      // The menu is there all the same.
      aria-disabled={disabled}
      draggable={!disabled}
      onDragStart={drag}
      onDragEnd={focusViewer}
      onFocus={() => onFocus(keyOf(item))}
      onClick={({ detail, shiftKey }) => {
        if (disabled) return;
        (shiftKey ? onTrace : onInsert)(item);
        // The keys go to the document, where the picture is.
        if (detail > 0) focusViewer();
      }}
      onContextMenu={click => {
        click.preventDefault();
        onMenu(item, { x: click.clientX, y: click.clientY });
      }}
    >
      <TilePicture pictureKey={`${keyOf(item)} ${item.size}`} draw={signal => drawClipArt(api, item, signal)}>
        {extensionOf(name).toUpperCase()}
      </TilePicture>
      <span>{nameOf(name)}</span>
    </button>
  );
}
