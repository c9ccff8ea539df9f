import type { Attachment } from '../../../../core/document/attachment';
import { extensionOf } from '../../../../core/document/canOpenAttachment';
import { useAppWindow } from '../../../window/hooks';
import { TilePicture } from '../../kit/lists/TilePicture';
import { drawTile, hasPicture } from './drawTile';

/** The first page of a PDF, a picture, or else the type of the file. */
export function TileImage({ file }: { file: Attachment }) {
  const app = useAppWindow();
  const type = extensionOf(file.name);
  return (
    <TilePicture
      // An entry keeps its content, while its name tells what that is.
      pictureKey={`${file.id} ${type}`}
      draw={hasPicture(file) ? signal => drawTile(app, file, signal) : undefined}
    >
      {type.toUpperCase() || '?'}
    </TilePicture>
  );
}
