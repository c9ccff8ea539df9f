/*
 * Ties the page range dialogs to the window. A command only writes a name into the `pageDialogs`
 * slice, and `whileOpen` links each host to the names it answers to.
 */
import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileOpen } from '../../kit/dialogs/whileOpen';

/**
 * All four hosts live in one module, which import() evaluates once however often it is called.
 * They are named exports, hence the wrapping into `default`.
 */
const hosts = () => import('./hosts');
const RotatePagesHost = lateDialog(async () => ({ default: (await hosts()).RotatePagesHost }));
const PageRangeHost = lateDialog(async () => ({ default: (await hosts()).PageRangeHost }));
const MovePagesHost = lateDialog(async () => ({ default: (await hosts()).MovePagesHost }));
const PageLabelsHost = lateDialog(async () => ({ default: (await hosts()).PageLabelsHost }));

export const pageRangesFeature: Feature = {
  commands: {
    rotatePages: app => app.set(pageDialogs, { open: 'rotatePages' }),
    pageRange: app => app.set(pageDialogs, { open: 'pageRange' }),
    // The name differs from the command's, because the same host also answers to 'numberSelection'
    // and reads the name to choose its scope.
    pageLabels: app => app.set(pageDialogs, { open: 'numberAll' }),
  },
  dialogs: {
    rotatePages: whileOpen(RotatePagesHost, 'rotatePages'),
    pageRange: whileOpen(PageRangeHost, 'pageRange'),
    movePages: whileOpen(MovePagesHost, 'movePages'),
    pageLabels: whileOpen(PageLabelsHost, 'numberAll', 'numberSelection'),
  },
};
