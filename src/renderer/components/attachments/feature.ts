/*
 * Ties the attachments to the window with a command, a panel, a choice for dropped files and a
 * start hook. The first three load their main code only when it is needed.
 */
import { lazy } from 'react';
import type { Feature } from '../../window/feature';
import { attachmentsEditable } from './mayAttach';
import { showForAttachments } from './showForAttachments';

export const attachmentsFeature: Feature = {
  commands: { attachFile: async app => (await import('./attachFiles')).attachFile(app) },
  panels: { attachments: lazy(() => import('./AttachmentsPanel')) },
  dropChoices: {
    attach: {
      suits: app => app.get(attachmentsEditable),
      run: async (app, files) => (await import('./attachGiven')).attachGiven(app, files),
    },
  },
  start: showForAttachments,
};
