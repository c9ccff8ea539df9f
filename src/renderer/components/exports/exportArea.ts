import type { FileFilter } from '../../../bridge/files';
import { intersect, type Rect } from '../../../core/geometry/geometry';
import { visualSize } from '../../../core/geometry/viewGeometry';
import { t } from '../../i18n';
import type { LostArea, LostText } from '../../pdf/exporting/lostText';
import { baseName } from '../../state/document/document';
import { setNotice, setStatus } from '../../state/frame/status';
import type { PickedZone } from '../../state/viewer/zonePick';
import type { ActionWindow } from '../../window/appWindow';
import { saveMade } from '../files/saving/writeMade';
import { numberOf, pageOfZone, refuse, withPicture } from '../kit/pageLayers/tracedArea';
import { buildExported } from './buildExported';
import { FILE_TYPES } from './fileTypes';

interface AreaWriter {
  type: FileFilter;
  /** Gets the page alone, and the area in its space. Null when there is nothing in it. */
  write(bytes: Uint8Array, area: Rect, title: string): Promise<{ bytes: Uint8Array; lostText: LostText } | null>;
}

const WRITERS = {
  excel: {
    type: FILE_TYPES.xlsx,
    write: async (bytes, area) => (await import('../../pdf/exporting/exportExcel')).exportAreaExcel(bytes, area),
  },
  word: {
    type: FILE_TYPES.docx,
    write: async (...of) => (await import('../../pdf/exporting/exportWord')).exportAreaWord(...of),
  },
  rtf: {
    type: FILE_TYPES.rtf,
    write: async (...of) => (await import('../../pdf/exporting/exportRichText')).exportAreaRtf(...of),
  },
} satisfies Record<string, AreaWriter>;

/** What stands in an area of a page, in a file of its own. */
export async function exportArea(app: ActionWindow, area: PickedZone, format: keyof typeof WRITERS) {
  const { type, write } = WRITERS[format];
  // Waiting redactions still show on the open page.
  const page = await buildExported(app, { pages: [numberOf(app, area)] });
  const made = page && (await write(page.bytes, area.rect, nameOf(app, area)));
  app.signal.throwIfAborted();
  return made
    ? saveArea(app, area, made.bytes, type, lostIn(made.lostText, area.rect))
    : refuse(app, t('Aucun texte dans cette zone (page numérisée : lancez d’abord la reconnaissance du texte).'));
}

export const areaAsSlide = (app: ActionWindow, area: PickedZone) =>
  withPicture(app, area, async png => {
    const { pagesToPptx } = await import('../../../core/exports/slides/pagesToPptx');
    const size = visualSize(area.rect, pageOfZone(app, area)?.rotation ?? 0);
    return saveArea(app, area, await pagesToPptx([{ ...size, image: png }]), FILE_TYPES.pptx);
  });

const nameOf = (app: ActionWindow, area: PickedZone) =>
  t('{baseName} - zone page {x}', { baseName: app.get(baseName), x: numberOf(app, area) });

const lostIn = (lost: LostText, area: Rect) =>
  lost.flatMap(([, places]) => places.filter(({ rect }) => intersect(rect, area)));

async function saveArea(
  app: ActionWindow,
  area: PickedZone,
  bytes: Uint8Array,
  type: FileFilter,
  lost: readonly LostArea[] = [],
) {
  const where = await saveMade(app, bytes, `${nameOf(app, area)}.${type.extensions[0]}`, type);
  if (where && lost.some(place => !place.isSlanted))
    setNotice(app, t('Zone enregistrée sans son texte illisible : lancez d’abord l’OCR. ({where})', { where }));
  else if (where && lost.length) setNotice(app, t('Zone enregistrée sans son texte en biais. ({where})', { where }));
  else if (where) setStatus(app, t('Zone enregistrée : {where}', { where }));
  return !!where;
}
