import { visualSize } from '../../../core/geometry/viewGeometry';
import { newRecognitionZone, type RecognitionKind, recognitionLabel } from '../../../core/ocr/recognitionZones';
import { withZones } from '../../../core/pages/pageZones';
import { t } from '../../i18n';
import { baseName } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import type { PickedZone } from '../../state/viewer/zonePick';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { saveMade } from '../files/saving/writeMade';
import { numberOf, pageOfZone, withPicture } from '../kit/pageLayers/tracedArea';
import { copyPicture } from '../kit/pictureClipboard';

export const copyArea = (app: ActionWindow, area: PickedZone) =>
  withPicture(app, area, async png => {
    await copyPicture(app, png, visualSize(area.rect, pageOfZone(app, area)?.rotation ?? 0));
    setStatus(app, t('Image de la zone copiée : collez-la (Ctrl + V) dans Word, Outlook…'));
  });

export const copyFromBar = (app: AppWindow, area: PickedZone) =>
  app.run(t('Copier en image'), inner => copyArea(inner, area));

export const saveArea = (app: ActionWindow, area: PickedZone) =>
  withPicture(app, area, async png => {
    const name = t('{baseName} - zone page {x}', { baseName: app.get(baseName), x: numberOf(app, area) });
    const where = await saveMade(app, png, `${name}.png`, { name: t('Image PNG'), extensions: ['png'] });
    if (where) setStatus(app, t('Image enregistrée : {where}', { where }));
  });

export function addRecognitionZone(app: AppWindow, area: PickedZone, kind: RecognitionKind) {
  const { pageId, rect } = area;
  app.doc.updateExtras(extras => {
    const present = extras.recognitionZones?.[pageId] ?? [];
    return withZones(extras, { recognitionZones: { [pageId]: [...present, newRecognitionZone(rect, kind)] } });
  });
  setStatus(
    app,
    t(
      '{x} ajoutée page {page} : suivie par l’OCR et la conversion vers Word ou Excel (clic droit sur la zone : la retirer).',
      { x: t(recognitionLabel(kind)), page: numberOf(app, area) },
    ),
  );
}
