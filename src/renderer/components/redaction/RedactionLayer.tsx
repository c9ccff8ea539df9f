/*
 * Stacks the parts of the redaction layer for one page. The shapes show in any tool once there are
 * marks, while the select tool adds buttons over them and the redact tool the drawing surface, so
 * these two never compete for the pointer. A minor frame gets the shapes alone.
 */
import './RedactionLayer.css';
import type { LayerProps } from '../../layers';
import { toolSettings } from '../../state/tools';
import { useSlice } from '../../window/hooks';
import { usePageFrame } from '../kit/pageLayers/pageFrame';
import { DrawingSurface } from './DrawingSurface';
import { ZoneButtons } from './ZoneButtons';
import { ZoneShapes } from './ZoneShapes';

/** What is marked for redaction on a page, and all that is done with it there. */
export default function RedactionLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const tool = useSlice(toolSettings, settings => settings.tool);
  if (!frame) return null;
  const { redactions, foreignRedactions } = frame.page;
  const hasMarks = redactions.length > 0 || !!foreignRedactions;
  return (
    <>
      {hasMarks && <ZoneShapes {...frame} />}
      {hasMarks && !frame.minor && tool === 'select' && <ZoneButtons {...frame} />}
      {!frame.minor && tool === 'redact' && <DrawingSurface {...frame} />}
    </>
  );
}
