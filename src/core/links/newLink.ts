import type { LinkTarget } from '../document/linkTarget';
import type { Rgb } from '../geometry/color';
import type { Rect } from '../geometry/geometry';

/** A link that the user has drawn or taken over. */
export interface NewLink {
  id: string;
  /** Any two opposite corners. */
  rect: Rect;
  target: LinkTarget;
  /** `DEFAULT_LINK_STYLE` when absent. */
  style?: LinkStyle;
  /** Followed after the target. */
  then?: readonly LinkTarget[];
  locked?: true;
  /** Where a file or an attachment opens; absent, as the options say. */
  window?: 'new' | 'same';
  /** The file's link that it was. */
  origin?: LinkOrigin;
}

/** What has not been changed of a link since it was read stays in the file as it is, even what we can't read. */
export interface LinkOrigin {
  /** Its rank in the source page's /Annots. */
  index: number;
  read: Omit<NewLink, 'origin'>;
}

export interface LinkStyle {
  /** The link has a border. */
  visible: boolean;
  color: Rgb;
  width: 1 | 2 | 3;
  dash: 'solid' | 'dashed' | 'underline';
  /** What readers show while it is pressed. */
  highlight: 'none' | 'invert' | 'outline' | 'push';
}

export const DEFAULT_LINK_STYLE: Readonly<LinkStyle> = {
  visible: false,
  color: [0, 0, 1],
  width: 1,
  dash: 'solid',
  highlight: 'invert',
};

/** Such a look is not stored with a link. */
export const isPlainStyle = ({ visible, highlight }: LinkStyle) => !visible && highlight === 'invert';

let lastLinkNumber = 0;

/** The id is stored with the link. */
export const newLinkId = () => `l${Date.now().toString(36)}${++lastLinkNumber}`;
