/*
 * Opens the manual at the topic that fits the window's present state, and turns any failure into a
 * notice.
 */
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { setNotice } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';

async function openManual(app: AppWindow) {
  const { currentManualTopic } = await import('../../manualTopics');
  // Without a fitting topic, null becomes `undefined` and no topic is passed on.
  await app.platform.manual.open(currentManualTopic(app) ?? undefined);
}

export const manualFeature: Feature = {
  commands: {
    // The catch covers the import of the topics as well as the opening itself.
    manual: app =>
      openManual(app).catch(error => setNotice(app, t('Manuel non ouvert : {x}', { x: describeLoadError(error) }))),
  },
};
