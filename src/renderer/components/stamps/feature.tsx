import { lazy } from 'react';
import { kindOfType } from '../../../core/creation/fileKinds';
import { extensionOf } from '../../../core/document/canOpenAttachment';
import { t } from '../../i18n';
import { mayCopy } from '../../state/document/protection';
import { stampDialog } from '../../state/stamps/stampDialog';
import { pickZone } from '../../state/viewer/zonePick';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { followStampDrops } from './followStampDrops';

const StampDialogHost = lateDialog(() => import('./StampDialogHost'));

async function stampFromArea(app: AppWindow) {
  if (!mayCopy(app)) return;
  const area = await pickZone(app, {
    hint: t('Tracez sur la page la zone à garder comme tampon (Échap pour annuler).'),
    tooltip: t('Tracez la zone voulue'),
    least: { width: 1, height: 1 },
  });
  if (!area) return;
  const { stampArea } = await import('./stampArea');
  await app.run(t('tampon depuis une zone'), app => stampArea(app, area));
}

export const stampsFeature: Feature = {
  commands: { manageStamps: app => app.set(stampDialog, { open: {} }), stampFromArea },
  areaActions: { stamp: async (app, area) => (await import('./stampArea')).stampArea(app, area) },
  dropChoices: {
    stamp: {
      suits: (_app, [file, other]) => !other && kindOfType(extensionOf(file?.name ?? '')) === 'image',
      run: async (app, files) => (await import('./stampOfGiven')).stampOfGiven(app, files),
    },
  },
  dialogs: { stamps: () => useSlice(stampDialog).open && <StampDialogHost /> },
  panels: { stamps: lazy(() => import('./StampsPanel')) },
  start: followStampDrops,
};
