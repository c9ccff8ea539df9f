import type { DocumentExtras } from '../document/extras';
import type { TakenLayer } from '../objects/takenLayer';

/** Headers and watermarks of a file can only be taken off its pages where its settings have become the document's. */
export const isDrawnAnew = (
  { drawn }: TakenLayer,
  sourceId: string,
  extras: Pick<DocumentExtras, 'decorationsFrom'> | undefined,
) => drawn === undefined || extras?.decorationsFrom === sourceId;
