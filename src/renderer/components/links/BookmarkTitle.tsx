import './BookmarkTitle.css';
import type { CSSProperties } from 'react';
import type { Bookmark } from '../../../core/document/bookmarks';
import { hexOf } from '../../../core/geometry/color';
import { t } from '../../i18n';
import { classes } from '../kit/classes';

type BookmarkTitleProps = Pick<Bookmark, 'title' | 'bold' | 'italic' | 'color'> & { tooltip?: string };

/** In its own look. */
export function BookmarkTitle({ title, bold, italic, color, tooltip }: BookmarkTitleProps) {
  // Black is what a file says of a bookmark without a colour: on a dark panel it could not be read.
  const ownColor = color?.some(part => part > 0) ? hexOf(color) : undefined;
  return (
    <span
      className={classes('bookmark-title', bold && 'bold', italic && 'italic', ownColor && 'coloured')}
      style={{ '--own-colour': ownColor } as CSSProperties}
      title={tooltip}
    >
      {title || t('Sans titre')}
    </span>
  );
}
