/*
 * Covers a picked zone with a white image that is an added object like the others, so it can be
 * selected, moved or removed. The answer is false if the zone has no page or the change is
 * refused, and then tool and status stay as they were.
 */
import { encodePng } from '../../../core/images/encodePng';
import { t } from '../../i18n';
import { setStatus } from '../../state/frame/status';
import { chooseTool } from '../../state/tools';
import type { PickedZone } from '../../state/viewer/zonePick';
import type { AppWindow } from '../../window/appWindow';
import { pageOfZone } from '../kit/pageLayers/tracedArea';
import { placeObjects } from './editObjects';
import { imageObject } from './pictures';

export function coverArea(app: AppWindow, area: PickedZone) {
  const place = pageOfZone(app, area);
  if (!place) return false;
  // Four bytes for each of 2 by 2 pixels, 16 in all. So small a picture will do, as one even color
  // can be stretched over any rectangle.
  const white = new Uint8Array(4 * 2 * 2).fill(255);
  const bytes = encodePng(white, 2, 2, { mode: 'gray', level: 9, filter: 'none', interlace: false });
  const cover = { ...imageObject({ format: 'png', bytes }, area.rect, place.rotation), isCover: true } as const;
  if (!placeObjects(app, area.pageId, [cover])) return false;
  chooseTool(app, 'select');
  setStatus(
    app,
    t(
      'Zone couverte de blanc : ce qui est dessous reste dans le fichier (pour le retirer : caviarder). Le cache est un objet : sélectionnez-le pour le déplacer ou le supprimer.',
    ),
  );
  return true;
}
