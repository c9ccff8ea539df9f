/*
 * Draws the pointers of a review's participants over one page. The session gives each pointer as a
 * page index and fractions of the page, which are turned with the view and become percentages, so
 * they hold at any zoom. How an author looks decides the form: "none" hides the pointer, "laser"
 * leaves out the arrow and the tool's name, anything else shows both.
 */
import './CursorLayer.css';
import { authorColor } from '../../../core/comments/authorColor';
import { hexOf } from '../../../core/geometry/color';
import type { LayerProps } from '../../layers';
import { documentState } from '../../state/document/document';
import { reviewSession } from '../../state/sharedReview/session';
import { viewSettings } from '../../state/viewer/viewer';
import { useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { turned } from './session/shownPoint';
import { toolLabel } from './toolLabels';

/** From here on, a label has more room on the left. */
const RIGHT_PART = 0.75;

/** The pointers of the other participants on one page. */
export function CursorLayer({ page, minor }: LayerProps) {
  const { joined, participants, looks } = useSlice(reviewSession);
  const { viewRotation } = useSlice(viewSettings);
  // Cursors name their page by index, so the index must follow when pages are moved or removed.
  const index = useSlice(documentState, ({ pages }) => pages.findIndex(({ id }) => id === page.id));
  // Without a cursor the page is undefined, which equals no index, so that participant is left
  // out.
  const here = participants.filter(({ author, cursor }) => cursor?.page === index && looks[author] !== 'none');
  if (minor || !joined || here.length === 0) return null;
  return (
    <div className="review-cursors" aria-hidden="true">
      {here.map(({ author, nickname, tool, cursor }) => {
        // Turned before the side of the label is chosen, since that depends on what is seen: an x
        // of 0.8 after turning gives 80% and a label at the left.
        const [x, y] = turned([cursor?.x ?? 0, cursor?.y ?? 0], viewRotation);
        const isLaser = looks[author] === 'laser';
        const color = hexOf(authorColor(author));
        return (
          <div
            key={author}
            className={classes('review-cursor', isLaser && 'laser', x > RIGHT_PART && 'at-right')}
            style={{ left: `${x * 100}%`, top: `${y * 100}%` }}
          >
            {!isLaser && (
              <svg viewBox="0 0 14 20" aria-hidden="true">
                <path d="M1 1v15l4-3.5 2.5 6 2.5-1-2.5-6H13Z" fill={color} stroke="#fff" />
              </svg>
            )}
            <span style={{ background: color }}>{isLaser ? nickname : `${nickname} · ${toolLabel(tool)}`}</span>
          </div>
        );
      })}
    </div>
  );
}
