import type { FileVersion } from '../../../../core/saving/fileVersion';
import { loadDocOptions } from '../../../state/files/docOptions';
import type { Target } from './target';

const following = new WeakSet<FileVersion>();

/**
 * Whether a file gets its layers as the window shows them. The document's own file keeps them as it has them, unless the user
 * wants it otherwise; but one that was made here with a layer hidden must not show it after the next save.
 */
export const followsLayers = ({ expected }: Target, isNewFile = false) =>
  isNewFile || loadDocOptions().saveLayerState || (!!expected && following.has(expected));

export const noteFollowing = (version: FileVersion) => following.add(version);
