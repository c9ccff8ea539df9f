import './TilePicture.css';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { keptPicture, tilePicture } from './tilePictures';

interface TilePictureProps {
  /** Another one for another picture. */
  pictureKey: string;
  /** Absent for what has no picture. It is called once the tile is seen. */
  draw: ((signal: AbortSignal) => Promise<Blob>) | undefined;
  /** What stands there without a picture. */
  children: ReactNode;
}

/** A small picture of a file, in a long list of them. */
export const TilePicture = (props: TilePictureProps) => <Tile key={props.pictureKey} {...props} />;

function Tile({ pictureKey, draw: given, children }: TilePictureProps) {
  const [draw] = useState(() => given);
  const [address, setAddress] = useState<string | null | undefined>(() => keptPicture(pictureKey));
  const box = useRef<HTMLSpanElement>(null);
  const missing = address === undefined ? draw : undefined;

  // Nothing is read of a file whose tile is not seen.
  useEffect(() => {
    if (!missing || !box.current) return;
    let leaving = new AbortController();
    const observer = new IntersectionObserver(entries => {
      leaving.abort();
      if (!entries.at(-1)?.isIntersecting) return;
      leaving = new AbortController();
      tilePicture(pictureKey, missing, leaving.signal).then(setAddress, () => {});
    });
    observer.observe(box.current);
    return () => {
      observer.disconnect();
      leaving.abort();
    };
  }, [pictureKey, missing]);

  return (
    <span ref={box} className="tile-picture">
      {address ? <img src={address} alt="" draggable={false} /> : children}
    </span>
  );
}
