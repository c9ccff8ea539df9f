import { ADVANCED_TOOLS } from '../../advancedTools';
import { useAppWindow } from '../../window/hooks';
import { RibbonButton, type RibbonButtonProps } from '../ribbon/RibbonButton';
import { runTool } from './tools';

interface ToolButtonProps extends Partial<RibbonButtonProps> {
  tool: string;
}

/** Any of `ADVANCED_TOOLS`, with its words and its icon unless it has others here. */
export function ToolButton({ tool, ...button }: ToolButtonProps) {
  const app = useAppWindow();
  const { icon = 'more', label = tool, description } = ADVANCED_TOOLS[tool] ?? {};
  return <RibbonButton icon={icon} label={label} title={description} onClick={() => runTool(app, tool)} {...button} />;
}
