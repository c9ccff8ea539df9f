// What the tabs are written with. Each control follows its own part of the window, so a change redraws it alone.
import { createElement, type ReactElement, type ReactNode } from 'react';
import type { CommandId } from '../../commands';
import type { IconName } from '../../icons/Icon';
import { pressedCommands } from '../../state/frame/pressedCommands';
import { quickAccessUi } from '../../state/frame/quickAccess';
import { ribbonInputs } from '../../state/frame/ribbonInputs';
import { chooseTool, type Tool } from '../../state/tools';
import { useAppWindow, useCommand, useSlice } from '../../window/hooks';
import { RibbonButton, type RibbonButtonProps, type RibbonIcon, RibbonStack } from '../ribbon/RibbonButton';
import { MenuItem, type MenuItemProps, RibbonMenuButton } from '../ribbon/RibbonMenu';
import { RibbonGroup } from '../ribbon/RibbonPanel';

/** An array is a stack of small buttons; all else is large. */
type Control = CommandId | ReactElement<{ icon?: RibbonIcon }>;

const elementOf = (control: Control) => (typeof control === 'string' ? cmd(control) : control);

/** Folded, it shows the icon of its first control. One control alone would gain nothing but a click. */
export function group(label: string, ...controls: (Control | Control[])[]) {
  const [first, second] = controls.flat();
  const icon = (typeof first === 'string' ? first : first?.props.icon) ?? 'more';
  const children = controls.map(control =>
    Array.isArray(control) ? createElement(RibbonStack, null, ...control.map(elementOf)) : elementOf(control),
  );
  return createElement(RibbonGroup, { key: label, label, icon, keep: !second }, ...children);
}

export const cmd = (command: CommandId, icon: RibbonIcon = command) => <Command command={command} icon={icon} />;

const usePressed = (command: CommandId) => useSlice(pressedCommands, isPressed => isPressed(command));

function Command({ command, icon }: { command: CommandId; icon: RibbonIcon }) {
  const app = useAppWindow();
  const { label, title, enabled, run } = useCommand(command);
  return (
    <RibbonButton
      icon={icon}
      label={label}
      title={title}
      disabled={!enabled}
      pressed={usePressed(command)}
      onClick={run}
      onContextMenu={click => {
        click.preventDefault();
        app.set(quickAccessUi, { menu: { x: click.clientX, y: click.clientY, mode: 'normal', id: command } });
      }}
    />
  );
}

export const tool = (id: Tool, icon: IconName, label: string, title: string) => (
  <ToolButton id={id} icon={icon} label={label} title={title} />
);

function ToolButton({ id, ...button }: RibbonButtonProps & { id: Tool }) {
  const app = useAppWindow();
  return (
    <RibbonButton
      {...button}
      disabled={!useSlice(ribbonInputs, inputs => inputs.toolEnabled(id))}
      pressed={useSlice(ribbonInputs, ({ settings }) => settings.tool === id)}
      onClick={() => chooseTool(app, id)}
    />
  );
}

export function CommandItem({ command, ...item }: Partial<MenuItemProps> & { command: CommandId }) {
  const { label, title, enabled, run } = useCommand(command);
  const checked = usePressed(command);
  return (
    <MenuItem title={title} disabled={!enabled} checked={checked} onClick={run} {...item}>
      {item.children ?? label}
    </MenuItem>
  );
}

/** For the entries of a menu and the groups of formats, which read much of it. A button selects its own part. */
export const useInputs = () => useSlice(ribbonInputs);

interface MenuProps extends RibbonButtonProps {
  title: string;
  /** The menu opens without a document too. */
  always?: boolean;
  /** The button is pressed while this tool is in hand. */
  tool?: Tool;
  children: ReactNode;
}

export function Menu({ always, tool, ...button }: MenuProps) {
  const hasDoc = useSlice(ribbonInputs, inputs => inputs.hasDoc);
  const pressed = useSlice(ribbonInputs, ({ settings }) => tool && settings.tool === tool);
  return <RibbonMenuButton {...button} disabled={!always && !hasDoc} pressed={pressed} />;
}
