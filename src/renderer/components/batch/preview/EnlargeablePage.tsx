/*
 * Draws a page at the size its place allows, with a slider and a caption below, and again in a
 * large dialog on request. `PageInRoom` does the drawing for both views: it measures its frame,
 * then fits the page within limits of width and height. The double click that opens the large view
 * in the ordinary one closes it in the other.
 */
import './EnlargeablePage.css';
import { type ReactNode, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { displaySize, type PageSize } from '../../../../core/geometry/pageSize';
import { t } from '../../../i18n';
import type { EngineDocument } from '../../../pdf/opening/engine';
import { IconButton } from '../../kit/controls/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { PageCanvas } from '../../kit/pages/PageCanvas';
import { useMeasure } from '../../kit/useMeasure';

interface ShownPage {
  pdf: EngineDocument;
  pageIndex: number;
  size: PageSize;
  /** Of its file. */
  name: string;
}

interface EnlargeablePageProps extends ShownPage {
  /** The way to the other pages. */
  slider: ReactNode;
  caption: string;
}

/** A page of a file that isn't open, with what is under it. A double click shows it large. */
export function EnlargeablePage({ slider, caption, ...page }: EnlargeablePageProps) {
  // Only the enlargement is kept here. The page and the slider come from the parent and are the
  // same in both views, so a page reached in the dialog is still the one shown after closing.
  const [isEnlarged, setEnlarged] = useState(false);
  const close = () => setEnlarged(false);
  const enlarge = () => setEnlarged(true);
  return (
    <>
      <PageInRoom
        {...page}
        {...ORDINARY}
        title={t('Double-clic : vue agrandie (Échap pour revenir)')}
        onDoubleClick={enlarge}
      />
      <div className="batch-preview-way">
        {slider}
        <IconButton icon="zoomIn" label={t('Vue agrandie')} onClick={enlarge} />
      </div>
      <p className="hint">{caption}</p>
      {isEnlarged &&
        createPortal(
          <Dialog
            title={t('Aperçu : {name}', { name: page.name })}
            size="large"
            onClose={close}
            aside={<p className="hint">{t('Échap ou double-clic pour revenir.')}</p>}
          >
            <div className="batch-preview">
              <PageInRoom {...page} {...ENLARGED} onDoubleClick={close} />
              {slider}
              <p className="hint">{caption}</p>
            </div>
          </Dialog>,
          document.body,
        )}
    </>
  );
}

/** In pixels, and of the window. */
const ORDINARY = { mostWidth: 460, mostHeight: 0.5 };
/**
 * Wider than the ordinary view and with more of the window's height; the frame's own width still
 * sets a limit.
 */
const ENLARGED = { mostWidth: 1100, mostHeight: 0.7 };

interface PageInRoomProps extends ShownPage {
  mostWidth: number;
  mostHeight: number;
  title?: string;
  onDoubleClick(): void;
}

/**
 * `title` is left out in the enlarged view, where the dialog itself tells how to go back.
 */
function PageInRoom({ pdf, pageIndex, size, name, mostWidth, mostHeight, title, onDoubleClick }: PageInRoomProps) {
  const frame = useRef<HTMLDivElement>(null);
  // Zero means not measured yet. The canvas waits for a real width, since the scale would be 0
  // until then.
  const [room, setRoom] = useState(0);
  useMeasure(
    () => [frame.current],
    () => setRoom(frame.current?.clientWidth ?? 0),
  );
  // Unrotated, like the `rotation` given to the canvas, so that the scale is worked out for the
  // page as it is drawn.
  const { width, height } = displaySize(size, 0);
  // The tighter limit wins, and the proportions are kept. For a page of 600 by 800 in a frame 400
  // wide and a window 900 high, the ordinary view compares 400 / 600 = 0.667 with 450 / 800 =
  // 0.5625 and takes 0.5625.
  const scale = Math.min(Math.min(mostWidth, room) / width, (mostHeight * innerHeight) / height);
  return (
    <div ref={frame} className="batch-preview-page" role="img" aria-label={name} {...{ title, onDoubleClick }}>
      {room > 0 && <PageCanvas pdf={pdf} pageIndex={pageIndex} size={size} rotation={0} scale={scale} />}
    </div>
  );
}
