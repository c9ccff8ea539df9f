/*
 * Draws the two zoom buttons; the caller gives the label because two tabs show this group under
 * different names.
 */
import { RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ToolButton';

export const ZoomGroup = ({ label }: { label: string }) => (
  <RibbonGroup label={label} icon="zoomIn">
    <RibbonStack>
      <ToolButton tool="zoomIn" />
      <ToolButton tool="zoomOut" />
    </RibbonStack>
  </RibbonGroup>
);
