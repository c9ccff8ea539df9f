import { scriptRise, type TextStyle } from './textStyle';

/** The rise of a formatted part of an edited block, which has the size of its run unless it sets one. */
export const overrideRise = ({ script, size }: Partial<Pick<TextStyle, 'script' | 'size'>>, runSize: number) =>
  scriptRise({ script, size: size ?? runSize });

const MOVE_ONLY = new Set(['spaceBefore', 'spaceAfter', 'pushed']);

/** Whether the style of an edit moves its paragraph at most, whose text is then written back as it was. */
export const isMoveOnlyStyle = (style: object = {}) =>
  Object.entries(style).every(([key, value]) => value === undefined || MOVE_ONLY.has(key));
