import { lazy } from 'react';
import { t } from '../../../i18n';
import type { LayerProps } from '../../../layers';
import { documentState } from '../../../state/document/document';
import type { BroughtInputs } from '../../../state/frame/ribbonInputs';
import { selection } from '../../../state/selection';
import { drawnField, toolSettings } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';
import type { ClipboardAction, Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { derive, watch } from '../../../window/slices';
import { fieldClipboard } from './fieldClipboard';

/** What changes fields is loaded at its first use. */
const edits = () => import('./editFields');
const copies = () => import('./copyFields');
const FieldSurface = lazy(() => import('./FieldSurface'));

const hasNewFields = ({ page }: LayerProps) => page.fields.some(({ origin, deleted }) => !origin && !deleted);

function FieldLayer(layer: LayerProps) {
  const isAtWork = useSlice(toolSettings, ({ tool }) => tool === 'fieldEdit' || !!drawnField(tool));
  const isFollowing = useSlice(documentState, ({ following }) => following);
  return (isAtWork || hasNewFields(layer)) && !isFollowing && <FieldSurface {...layer} />;
}
