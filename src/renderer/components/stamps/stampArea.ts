import { visualSize } from '../../../core/geometry/viewGeometry';
import { t } from '../../i18n';
import { stampDialog } from '../../state/stamps/stampDialog';
import type { PickedZone } from '../../state/viewer/zonePick';
import type { ActionWindow } from '../../window/appWindow';
import { numberOf, pageOfZone, refuse, withPicture } from '../kit/pageLayers/tracedArea';

/** Opens « Mes tampons », where it gets its name. It is as large as the area, without its paper. */
export const stampArea = (app: ActionWindow, area: PickedZone) =>
  withPicture(
    app,
    area,
    async png => {
      const name = t('Zone de la page {x}.png', { x: numberOf(app, area) });
      const { isBlank, stampFromFile } = await import('../../pdf/pictures/stampFiles');
      if (await isBlank(png))
        return refuse(app, t('Cette zone est vide : tracez-la autour de ce qui doit devenir un tampon.'));
      const { image, ...stamp } = await stampFromFile(name, png);
      const size = visualSize(area.rect, pageOfZone(app, area)?.rotation ?? 0);
      app.set(stampDialog, { open: { draft: { ...stamp, ...(image && { image: { ...image, ...size } }) } } });
    },
    { tooSmall: t('Zone trop petite pour un tampon.'), transparent: true },
  );
