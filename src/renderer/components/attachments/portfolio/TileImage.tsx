import './TileImage.css';
import { useEffect, useRef, useState } from 'react';
import type { Attachment } from '../../../../core/attachments/attachment';
import { extensionOf } from '../../../../core/attachments/canOpenAttachment';
import { useAppWindow } from '../../../window/hooks';
import { hasPicture, keptPicture, pictureKey, tilePicture } from './tilePictures';

/** The first page of a PDF, a picture, or else the type of the file. */
export const TileImage = ({ file }: { file: Attachment }) => <Tile key={pictureKey(file)} file={file} />;

function Tile({ file: given }: { file: Attachment }) {
  const app = useAppWindow();
  // The list makes new records when anything of it changes.
  const [file] = useState(given);
  const [address, setAddress] = useState(() => keptPicture(file));
  const box = useRef<HTMLSpanElement>(null);
  const isMissing = address === undefined && hasPicture(file);

  // Nothing is read of a file whose tile is not seen.
  useEffect(() => {
    if (!isMissing || !box.current) return;
    let leaving = new AbortController();
    const observer = new IntersectionObserver(entries => {
      leaving.abort();
      if (!entries.at(-1)?.isIntersecting) return;
      leaving = new AbortController();
      tilePicture(app, file, leaving.signal).then(setAddress, () => {});
    });
    observer.observe(box.current);
    return () => {
      observer.disconnect();
      leaving.abort();
    };
  }, [app, file, isMissing]);

  return (
    <span ref={box} className="tile-image">
      {address ? <img src={address} alt="" draggable={false} /> : extensionOf(file.name).toUpperCase() || '?'}
    </span>
  );
}
