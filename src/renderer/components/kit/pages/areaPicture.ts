import type { DocumentExtras } from '../../../../core/document/extras';
import { adoptForeignRedactions } from '../../../../core/redaction/zones';
import { compact } from '../../../../shared/compact';
import { type AreaDrawing, renderAreaPng } from '../../../pdf/drawing/areaPicture';
import { openSource } from '../../../pdf/opening/openSource';
import { documentState, sourceLookup } from '../../../state/document/document';
import { displayPages, viewSettings } from '../../../state/viewer/viewer';
import type { PickedZone } from '../../../state/viewer/zonePick';
import type { ActionWindow } from '../../../window/appWindow';

/** The settings that draw on pages. */
// biome-ignore format: a list
const DRAWING: readonly (keyof DocumentExtras)[] = [
  'headerFooter', 'watermark', 'overlay', 'overlays', 'formValues', 'layerEdits',
];

/** An area as the page shows it, with all that was put there, as a PNG; null when it is too small. */
export async function areaPicture(app: ActionWindow, { pageId, rect }: PickedZone, drawing?: AreaDrawing) {
  const { pages, extras, opened, following } = app.get(documentState);
  const isIt = ({ id }: { id: string }) => id === pageId;
  const [page, shown] = [pages.find(isIt), app.get(displayPages).find(isIt)];
  const source = shown && app.get(sourceLookup)(shown.sourceId);
  if (!page || !source) return null;

  // Headers may say its number.
  const isInItsPlace = opened.pages.length === pages.length && opened.pages[pages.indexOf(page)] === page;
  const isAsInFile =
    !following &&
    isInItsPlace &&
    page.redactions.length === 0 &&
    !page.foreignRedactions &&
    DRAWING.every(setting => extras[setting] === opened.extras[setting]);
  // Without it, the engine leaves out what the layer of the editor has in the file.
  if (isAsInFile || (source.damaged && page.redactions.length === 0))
    return renderAreaPng(compact({ ...shown, takenLayer: undefined }), source, rect, drawing);

  // What is marked for redaction must not leave the document in a picture either: only a build takes it out.
  const choices = { plain: true, isPrint: true, signal: app.signal };
  const marked = adoptForeignRedactions([page]);
  const { bytes } = await app.doc.build(marked, choices);
  const drawn =
    source.damaged &&
    (await (await import('../../../pdf/exporting/drawUnreadPages')).drawUnreadPages(bytes, marked, [source], choices));
  const built = await openSource({ name: '', bytes: drawn || bytes });
  try {
    const [first] = built.pages;
    const rotation = app.get(viewSettings).viewRotation;
    return first
      ? await renderAreaPng(compact({ ...first, takenLayer: undefined, rotation }), built.source, rect, drawing)
      : null;
  } finally {
    void built.source.destroy();
  }
}
