import { lazy } from 'react';
import { t } from '../../i18n';
import { pickZone } from '../../state/viewer/zonePick';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { areaDialog } from './askedArea';
import { ZonePickLayer } from './ZonePickLayer';

const actions = () => import('./areaActions');

const AreaDialog = lateDialog(() => import('./AreaDialog'));

function AreaDialogHost() {
  const { area } = useSlice(areaDialog);
  return area && <AreaDialog area={area} />;
}

async function selectArea(app: AppWindow) {
  const area = await pickZone(app, {
    hint: t('Tracez sur la page la zone voulue (Échap pour annuler).'),
    tooltip: t('Tracez la zone voulue'),
  });
  if (area) app.set(areaDialog, { area });
}

export const zonesFeature: Feature = {
  commands: { selectArea },
  areaActions: {
    copy: async (app, area) => (await actions()).copyArea(app, area),
    save: async (app, area) => (await actions()).saveArea(app, area),
  },
  dialogs: { pageArea: AreaDialogHost },
  layers: {
    zone: lazy(() => import('./ZoneLayer')),
    recognitionZones: lazy(() => import('./RecognitionZonesLayer')),
    zonePick: ZonePickLayer,
  },
};
