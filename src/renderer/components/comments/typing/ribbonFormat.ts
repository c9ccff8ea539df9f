// The ribbon's formats while a text is typed on the page: the selected part takes what a part can have, the comment the
// rest.
import { applyFormat } from '../../../../core/comments/applyFormat';
import type { CommentFormat } from '../../../../core/comments/commentFormat';
import { formatOf } from '../../../../core/comments/formatOf';
import type { RunStyle } from '../../../../core/comments/text/richText';
import type { BroughtInputs } from '../../../state/frame/ribbonInputs';
import { changeToolSettings, toolSettings } from '../../../state/tools';
import type { TypedText } from '../../../state/typing/commentTyping';
import type { AppWindow } from '../../../window/appWindow';
import { returnToText } from '../../kit/typedBox/takeFocus';
import { formatTyped, onPage, restyleTyped, type TypedOnPage, typedFormat } from './editTyped';

/**
 * The keys in which one part of a text can differ from the next. A change in one of them goes to
 * the selection, a change in none of them to the whole comment.
 */
const OF_PARTS = ['bold', 'italic', 'underline', 'strike'] as const;

/**
 * Lays the four part keys of the selection over the comment's own format. A key that typedFormat
 * leaves out counts as off, and 'helvetica' holds only until a family in commentFont overrides it.
 */
function shownFormat(typed: TypedOnPage) {
  const format = formatOf(typed.history.present.comment);
  const { bold = false, italic = false, underline = false, strike = false } = typedFormat(typed);
  return {
    ...format,
    commentFont: { family: 'helvetica', ...format.commentFont, bold, italic } as const,
    textStyle: { ...format.textStyle, underline, strike },
  };
}

/**
 * Compares what is wanted with what is shown to find whom the change is for. With bold shown as
 * off, { commentFont: { bold: true } } gives parts = ['bold'] and formatTyped gets { bold: true };
 * switching it off again passes undefined instead of false.
 */
function change(app: AppWindow, typed: TypedOnPage, { commentFont, textStyle, ...rest }: Partial<CommentFormat>) {
  const shown = shownFormat(typed);
  const isOn = { ...shown.commentFont, ...shown.textStyle };
  const wanted = { ...isOn, ...commentFont, ...textStyle };
  // Both sides are negated so that undefined and false count as the same and make no change.
  const parts = OF_PARTS.filter(key => !wanted[key] !== !isOn[key]);
  if (parts.length)
    return formatTyped(app, Object.fromEntries(parts.map(key => [key, wanted[key] || undefined])) as RunStyle);

  // Bold, italic, underline and strike come from the comment here, because those handed in are
  // what the selection shows. Otherwise a new size chosen while a bold word is selected would make
  // the whole comment bold.
  const { font, text } = typed.history.present.comment;
  const whole = {
    ...rest,
    ...(commentFont && { commentFont: { ...commentFont, bold: !!font?.bold, italic: !!font?.italic } }),
    ...(textStyle && { textStyle: { ...textStyle, underline: !!text?.underline, strike: !!text?.strike } }),
  };
  // A tool that is still in hand goes on in the same way.
  if (app.get(toolSettings).tool !== 'select') changeToolSettings(app, whole);
  restyleTyped(app, comment => applyFormat(comment, whole) as typeof comment);
}

export function typingRibbon(app: AppWindow, typed: TypedText): Partial<BroughtInputs> {
  const written = onPage(typed);
  if (!written) return {};
  return {
    selectedComment: shownFormat(written),
    // A change that names a tool goes to the tool settings alone; the written text and the focus
    // are left as they are.
    changeSettings({ tool, ...format }) {
      if (tool) return changeToolSettings(app, { tool, ...format });
      change(app, written, format);
      returnToText();
    },
  };
}
