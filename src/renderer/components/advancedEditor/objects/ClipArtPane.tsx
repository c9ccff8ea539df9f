import { useAppWindow } from '../../../window/hooks';
import { ClipArtPanel } from '../../clipArt/ClipArtPanel';
import { pickClipArtImages } from '../../clipArt/pickClipArtImages';
import { startClipArt } from './draw';
import { insertPicture } from './insertPicture';

/** The library of pictures beside the pages. */
export function ClipArtPane() {
  const app = useAppWindow();
  return (
    <ClipArtPanel
      bare
      api={app.platform.clipArt}
      disabled={false}
      onInsert={(name, bytes) => void insertPicture(app, { name, bytes })}
      onTrace={(name, bytes) => startClipArt(app, { name, bytes })}
      pickImages={pickClipArtImages}
    />
  );
}
