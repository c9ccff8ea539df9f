import './RibbonButton.css';
import { type ComponentProps, createContext, type ReactElement, type ReactNode, use } from 'react';
import { captionLines } from '../../../core/ribbon/captionLines';
import type { CommandId } from '../../commands';
import { Icon, type IconName } from '../../icons/Icon';
import { classes } from '../kit/classes';
import { pressable } from '../kit/controls/buttonBar';

export type RibbonIcon = IconName | CommandId | ReactElement;

/** A button is large unless it stands in a stack or a line. */
const Small = createContext(false);

export interface RibbonButtonProps extends Omit<ComponentProps<'button'>, 'children'> {
  icon: RibbonIcon;
  label: string;
  /** True or false for a button that shows a state. */
  pressed?: boolean;
  iconOnly?: boolean;
  /** The button leads to more commands. */
  opens?: boolean;
  /** Something is lost by it. */
  loses?: boolean;
}

export function RibbonButton(props: RibbonButtonProps) {
  const { icon, label, title = label, pressed, iconOnly, opens, loses, disabled, onClick, ...rest } = props;
  const size = use(Small) || iconOnly ? 'small' : 'large';
  const lines = size === 'large' ? captionLines(label, opens ? 2 : 0) : [label];
  // Under a caption of one line, the sign has the second to itself.
  const caption = lines.join('\n') + (size === 'large' && opens && lines.length === 1 ? '\n' : '');
  return (
    <button
      type="button"
      className={classes('plain ribbon-button', size, iconOnly && 'icon', opens && 'has-menu', loses && 'loses')}
      title={title}
      aria-label={label}
      aria-pressed={pressed}
      {...pressable(!disabled, onClick)}
      {...rest}
    >
      {typeof icon === 'string' ? <Icon name={icon} /> : icon}
      {!iconOnly && (
        <span className="ribbon-label">
          {caption}
          {opens && <Icon name="chevronDown" />}
        </span>
      )}
    </button>
  );
}

/** Small buttons, three to a column. */
export const RibbonStack = ({ children }: { children: ReactNode }) => (
  <div className="ribbon-stack">
    <Small value>{children}</Small>
  </div>
);
