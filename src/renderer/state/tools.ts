import type { CommentFormat } from '../../core/comments/commentFormat';
import { defaultColorFor } from '../../core/comments/palette';
import { t } from '../i18n';
import type { AppWindow } from '../window/appWindow';
import { defineSlice } from '../window/slices';
import { documentState, followNotice } from './document';
import { authorRights } from './protection';
import { selection } from './selection';
import { setStatus } from './status';

/** They change nothing, so a follow window has them too. */
export const FOLLOW_TOOLS = ['select', 'hand', 'zoom', 'zoomDrag', 'loupe', 'selectText'] as const;

/** They make comments whose look the user chooses. */
// biome-ignore format: by their kind
export const FORMAT_TOOLS = [
  'highlight', 'highlightArea', 'underline', 'strikeout',
  'note', 'freetext', 'callout',
  'rectangle', 'ellipse', 'line', 'arrow', 'polygon', 'cloud', 'polyline', 'ink',
] as const;

const COMMENT_TOOLS = [...FORMAT_TOOLS, 'textAnnotation', 'stamp', 'vertexHammer', 'inkEraser'] as const;

type ContentTool = 'addText' | 'editText' | 'editObject' | 'link' | 'redact' | 'signature' | 'clipArt';
type FieldTool = `field${'Edit' | 'Text' | 'Checkbox' | 'Dropdown' | 'Radio' | 'Listbox' | 'Signature' | 'Button'}`;

/** What the pointer does on the pages. */
export type Tool = (typeof FOLLOW_TOOLS)[number] | (typeof COMMENT_TOOLS)[number] | ContentTool | FieldTool;

/** They place one thing, and give way to "select". */
const ONE_SHOT_TOOLS: readonly Tool[] = ['note', 'freetext', 'callout', 'stamp', 'addText', 'signature'];

/** The tool in the user's hand, and what it draws with. */
export interface ToolSettings extends CommentFormat {
  tool: Tool;
  width: number;
  fontSize: number;
  stampId: string;
  signatureId: string;
}

export const toolSettings = defineSlice<ToolSettings>({
  tool: 'select',
  color: defaultColorFor('select'),
  width: 2,
  fontSize: 12,
  stampId: 'approuve',
  signatureId: '',
});

export function chooseTool(app: AppWindow, tool: Tool) {
  const isAmong = (tools: readonly Tool[]) => tools.includes(tool);
  if (app.get(documentState).following && !isAmong(FOLLOW_TOOLS)) return setStatus(app, followNotice);
  if (app.get(authorRights).annotationDenied && isAmong(COMMENT_TOOLS))
    return setStatus(app, t('L’auteur de ce document interdit d’y ajouter des commentaires.'));

  if (tool !== app.get(toolSettings).tool) app.set(toolSettings, { tool, color: defaultColorFor(tool) });
  if (tool !== 'select') app.set(selection, { comment: null });
}

export function changeToolSettings(app: AppWindow, { tool, ...change }: Partial<ToolSettings>) {
  if (tool) chooseTool(app, tool);
  app.set(toolSettings, change);
}

export function toolUsed(app: AppWindow) {
  if (ONE_SHOT_TOOLS.includes(app.get(toolSettings).tool)) chooseTool(app, 'select');
}
