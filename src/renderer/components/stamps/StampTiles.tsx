import type { DragEvent } from 'react';
import type { CustomStamp } from '../../../core/comments/customStamp';
import { t } from '../../i18n';
import { buttonBar } from '../kit/controls/buttonBar';
import { focusViewer } from '../kit/keys/viewerKeys';
import { StampPreview } from '../kit/pages/StampPreview';
import { STAMP_DRAG } from './followStampDrops';

export interface StampEvents {
  /** The stamp of the tool in hand. */
  activeId: string | null;
  /** There is a page for the stamps. */
  enabled: boolean;
  onPick(stamp: CustomStamp): void;
  onInsert(stamp: CustomStamp): void;
  onMenu(stamp: CustomStamp, at: { x: number; y: number }): void;
}

/** Also by keyboard: Enter takes a stamp in hand, and pressed again it sets it on the page. */
export function StampTiles({ stamps, ...events }: StampEvents & { stamps: readonly CustomStamp[] }) {
  if (!stamps.length) return null;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys go from stamp to stamp
    <div className="stamp-tiles" onKeyDown={buttonBar('horizontal').onKeyDown}>
      {stamps.map(stamp => (
        <StampTile key={stamp.id} stamp={stamp} {...events} />
      ))}
    </div>
  );
}

function StampTile({ stamp, activeId, enabled, onPick, onInsert, onMenu }: StampEvents & { stamp: CustomStamp }) {
  const { id, label, dynamic } = stamp;
  const x = dynamic ? t(' (avec une ligne : date, auteur ou fiche d’identité)') : '';
  const isActive = id === activeId;

  function drag({ dataTransfer, currentTarget }: DragEvent) {
    dataTransfer.setData(STAMP_DRAG, id);
    dataTransfer.effectAllowed = 'copy';
    // The middle of the stamp comes to lie under the pointer.
    const picture = currentTarget.firstElementChild;
    const { width, height } = picture?.getBoundingClientRect() ?? new DOMRect();
    if (picture) dataTransfer.setDragImage(picture, width / 2, height / 2);
  }
  return (
    <button
      type="button"
      className="stamp-tile stamp-paper"
      title={t(
        '{label}{x} — cliquez, puis cliquez sur la page ; double-clic : posé sur la page en cours ; glissez-le sur une page ; clic droit : plus de choix',
        { label, x },
      )}
      aria-label={label}
      aria-pressed={isActive}
      // The menu is there all the same.
      aria-disabled={!enabled}
      draggable={enabled}
      onDragStart={drag}
      onDragEnd={focusViewer}
      onClick={({ detail }) => {
        if (!enabled) return;
        if (detail === 0 && isActive) return onInsert(stamp);
        onPick(stamp);
        // The keys go to the document, where the next click is.
        if (detail > 0) focusViewer();
      }}
      onDoubleClick={() => enabled && onInsert(stamp)}
      onContextMenu={click => {
        click.preventDefault();
        onMenu(stamp, { x: click.clientX, y: click.clientY });
      }}
    >
      <StampPreview stamp={stamp} />
    </button>
  );
}
