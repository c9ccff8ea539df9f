import type { ComponentType } from 'react';
import { redactionDialogs } from '../../../state/redaction/redactionDialogs';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const hosts = () => import('./hosts');
const StyleHost = lateDialog(async () => ({ default: (await hosts()).RedactionStyleHost }));
const PagesHost = lateDialog(async () => ({ default: (await hosts()).RedactPagesHost }));

const whileOpen = (asked: 'style' | 'pages', Host: ComponentType) =>
  function OpenDialog() {
    return useSlice(redactionDialogs).open === asked && <Host />;
  };

export const redactionDialogsFeature: Feature = {
  commands: {
    redactStyle: app => app.set(redactionDialogs, { open: 'style' }),
    redactPages: app => app.set(redactionDialogs, { open: 'pages' }),
  },
  dialogs: { redactionStyle: whileOpen('style', StyleHost), redactPages: whileOpen('pages', PagesHost) },
};
