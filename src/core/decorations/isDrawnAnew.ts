import type { TakenLayer } from '../addedObjects/takenLayer';
import type { DocumentExtras } from '../document/extras';
import type { PageRef } from '../document/pageRef';

type Origin = Pick<DocumentExtras, 'decorationsFrom'>;

/** Headers and watermarks of a file can only be taken off its pages where its settings have become the document's. */
export const isDrawnAnew = ({ drawn }: TakenLayer, sourceId: string, extras: Origin | undefined) =>
  drawn === undefined || extras?.decorationsFrom === sourceId;

/**
 * Whether the document's headers and watermarks leave a page alone. Those that came with a file do so where others are
 * already, and on its own pages until it is known what these show. Those that the user sets reach every page.
 */
export const isLeftAlone = (
  { sourceId, takenComments, ownDecorations }: Pick<PageRef, 'sourceId' | 'takenComments' | 'ownDecorations'>,
  { decorationsFrom }: Origin,
) => !!decorationsFrom && (!!ownDecorations || (sourceId === decorationsFrom && !takenComments));
