import { lazy } from 'react';
import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { whileOpen } from '../../kit/whileOpen';

const hosts = () => import('./hosts');
const RotatePagesHost = lazy(async () => ({ default: (await hosts()).RotatePagesHost }));
const PageRangeHost = lazy(async () => ({ default: (await hosts()).PageRangeHost }));
const MovePagesHost = lazy(async () => ({ default: (await hosts()).MovePagesHost }));
const PageLabelsHost = lazy(async () => ({ default: (await hosts()).PageLabelsHost }));

export const pageRangesFeature: Feature = {
  commands: {
    rotatePages: app => app.set(pageDialogs, { open: 'rotatePages' }),
    pageRange: app => app.set(pageDialogs, { open: 'pageRange' }),
    pageLabels: app => app.set(pageDialogs, { open: 'numberAll' }),
  },
  dialogs: {
    rotatePages: whileOpen(RotatePagesHost, 'rotatePages'),
    pageRange: whileOpen(PageRangeHost, 'pageRange'),
    movePages: whileOpen(MovePagesHost, 'movePages'),
    pageLabels: whileOpen(PageLabelsHost, 'numberAll', 'numberSelection'),
  },
};
