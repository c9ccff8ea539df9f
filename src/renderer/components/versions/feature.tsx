/*
 * Registers the commands that open the versions dialogs, and draws their host while `open` is set.
 * Both the host and the reading of versions are loaded on demand.
 */
import { versionsUi } from '../../state/versions';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/dialogs/lateDialog';

const VersionsHost = lateDialog(() => import('./VersionsHost'));

export const versionsFeature: Feature = {
  commands: {
    revisions: async app => (await import('./versionActions')).showVersions(app),
    saveRevision: app => app.set(versionsUi, { open: 'label' }),
  },
  dialogs: { revisions: () => useSlice(versionsUi).open && <VersionsHost /> },
};
