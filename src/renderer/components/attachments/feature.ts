import { lazy } from 'react';
import type { Feature } from '../../window/feature';
import { attachFile } from './attachFiles';
import { showForAttachments } from './showForAttachments';

export const attachmentsFeature: Feature = {
  commands: { attachFile },
  panels: { attachments: lazy(() => import('./AttachmentsPanel')) },
  start: showForAttachments,
};
