import { t } from '../../i18n';
import { currentManualTopic } from '../../manualTopics';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { setNotice } from '../../state/frame/status';
import type { Feature } from '../../window/feature';

export const manualFeature: Feature = {
  commands: {
    manual: app =>
      app.platform.manual
        .open(currentManualTopic(app) ?? undefined)
        .catch(error => setNotice(app, t('Manuel non ouvert : {x}', { x: describeLoadError(error) }))),
  },
};
