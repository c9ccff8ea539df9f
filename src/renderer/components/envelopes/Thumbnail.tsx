import './Thumbnail.css';
import { TilePicture } from '../kit/lists/TilePicture';
import { type CoverLook, coverKey, coverPicture } from './coverPicture';

interface ThumbnailProps {
  template: CoverLook;
  /** In pixels of the window. A style sheet may show it smaller. */
  width: number;
}

/** The cover of a template. It is drawn once it is seen; until then, and when it can't be, there is an empty sheet. */
export const Thumbnail = ({ template, width }: ThumbnailProps) => (
  <span className="envelope-thumbnail" style={{ width }}>
    <TilePicture
      pictureKey={`${width} ${coverKey(template)}`}
      draw={signal => coverPicture(template, 2 * width, signal)}
    >
      {null}
    </TilePicture>
  </span>
);
