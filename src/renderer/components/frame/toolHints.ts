import { t } from '../../i18n';
import { setHint, setStatus, status } from '../../state/frame/status';
import { placesBy, toolSettings } from '../../state/tools';
import type { AppWindow } from '../../window/appWindow';
import { watch } from '../../window/slices';
import { isModal } from '../kit/keys/focus';
import { focusViewer } from '../kit/keys/viewerKeys';

const HINTS = {
  click: t('Cliquez sur la page, ou appuyez sur Entrée pour placer au milieu (Échap pour annuler).'),
  drag: t('Tracez sur la page, ou appuyez sur Entrée pour placer au milieu (Échap pour annuler).'),
};

/** Says what a tool waits for once it is taken, and gives the keys to the pages: Enter places there. */
export const followTools = (app: AppWindow) =>
  watch(
    app,
    toolSettings,
    ({ tool }) => tool,
    tool => {
      const way = placesBy(tool);
      const { message, hint } = app.get(status);
      if (way) setHint(app, HINTS[way]);
      else if (message === hint) setStatus(app, '');
      if (way && !isModal()) focusViewer();
    },
  );
