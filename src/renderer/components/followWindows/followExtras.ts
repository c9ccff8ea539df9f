import type { FollowState } from '../../../bridge/followWindows';
import { overlaysOf, withOverlays } from '../../../core/decorations/overlays';
import type { DocumentExtras } from '../../../core/document/extras';
import { binaries } from '../../state/comments/comments';

const NONE = new Uint8Array();

/** Without the files of letterheads, which are named instead. */
export function sentExtras(extras: DocumentExtras): Pick<FollowState, 'extras' | 'templates'> {
  const overlays = overlaysOf(extras);
  if (overlays.length === 0) return { extras };
  const bare = overlays.map(overlay => ({ ...overlay, bytes: NONE }));
  return { extras: withOverlays(extras, bare), templates: overlays.map(({ bytes }) => binaries.keep(bytes)) };
}

/** Once the named files are there. */
export function receivedExtras({ extras, templates = [] }: FollowState): DocumentExtras | undefined {
  if (!extras || templates.length === 0) return extras;
  const fileOf = (index: number) => binaries.get(templates[index] ?? '') ?? NONE;
  return withOverlays(
    extras,
    overlaysOf(extras).map((overlay, index) => ({ ...overlay, bytes: fileOf(index) })),
  );
}
