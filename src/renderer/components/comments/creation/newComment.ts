import { type Common, newAnnotationId } from '../../../../core/comments/annotation';
import { authorColor } from '../../../../core/comments/authorColor';
import { type DashStyle, defaultFill, defaultOpacityFor, FILL_KINDS } from '../../../../core/comments/commentFormat';
import type { Rgb } from '../../../../core/geometry/color';
import { compact } from '../../../../shared/compact';
import { authorState } from '../../../state/comments/author';
import { authorColorsOn } from '../../../state/comments/commentPrefs';
import type { ToolFormat } from '../../../state/comments/toolDefaults';
import { type Tool, toolSettings } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';

/** A comment of the user as this tool draws now, without its kind and its shape. */
export function newComment(
  app: AppWindow,
  tool: Tool,
  format: ToolFormat = app.get(toolSettings),
): Common & { fill?: Rgb | null } {
  const { author } = app.get(authorState);
  const { color, opacity = defaultOpacityFor(tool), subject, fill } = format;
  const now = new Date().toISOString();
  return compact({
    id: newAnnotationId(),
    author,
    created: now,
    modified: now,
    contents: '',
    subject: subject || undefined,
    color: authorColorsOn() ? authorColor(author) : color,
    opacity,
    // What is usual for its kind says nothing.
    fill: FILL_KINDS.includes(tool) && String(fill) !== String(defaultFill(tool)) ? fill : undefined,
  });
}

/** The line of a new shape. */
export function newStroke(app: AppWindow): { width: number; dash?: DashStyle } {
  const { width, dash } = app.get(toolSettings);
  return { width, ...(dash && dash !== 'solid' && { dash }) };
}
