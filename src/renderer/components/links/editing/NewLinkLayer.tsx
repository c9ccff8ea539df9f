import './NewLinkLayer.css';
import type { LayerProps } from '../../../layers';
import { documentState } from '../../../state/document/document';
import { toolSettings } from '../../../state/tools';
import { useSlice } from '../../../window/hooks';
import { usePageFrame } from '../../kit/pageLayers/pageFrame';
import { LinkSurface } from './LinkSurface';

/** While the link tool is in hand, links are drawn and edited here. With the tool "select", `LinkLayer` follows them. */
export default function NewLinkLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const isInHand = useSlice(toolSettings, ({ tool }) => tool === 'link');
  const isFollowing = useSlice(documentState, ({ following }) => following);
  return frame && isInHand && !isFollowing && !frame.minor ? <LinkSurface {...frame} /> : null;
}
