import { conditions } from '../../window/conditions';
import { useAppWindow, useSlice } from '../../window/hooks';
import { insertImage } from '../addedObjects/pictures';
import { focusViewer } from '../kit/keys/viewerKeys';
import { ClipArtPanel } from './ClipArtPanel';
import { pickClipArtImages } from './pickClipArtImages';
import { traceClipArt } from './placeClipArt';

export default function ClipArtHost() {
  const app = useAppWindow();
  const hasPages = useSlice(conditions, ({ pages }) => pages);
  return (
    <ClipArtPanel
      api={app.platform.clipArt}
      disabled={!hasPages}
      onInsert={(name, bytes) => insertImage(app, { name, bytes })}
      onTrace={(name, bytes) => {
        traceClipArt(app, { name, bytes });
        focusViewer();
      }}
      pickImages={pickClipArtImages}
    />
  );
}
