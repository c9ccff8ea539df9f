import { defaultColorFor } from '../../core/comments/palette';
import type { FieldKind } from '../../core/forms/fieldKinds';
import { t } from '../i18n';
import type { AppWindow } from '../window/appWindow';
import { defineSlice } from '../window/slices';
import { commentPrefs } from './comments/commentPrefs';
import { endHiding, mayComment } from './comments/comments';
import { loadToolDefaults, saveToolDefaults, type ToolFormat } from './comments/toolDefaults';
import { documentState, followNotice } from './document/document';
import { mayModify } from './document/protection';
import { setStatus } from './frame/status';
import { mayRedact } from './redaction/redaction';
import { type Deletable, selectOnPage } from './selection';

/** Tools that change nothing, so a follow window has them too. */
export const FOLLOW_TOOLS = ['select', 'hand', 'zoom', 'zoomDrag', 'loupe', 'selectText'] as const;

/** Tools that make comments whose look the user chooses. */
// biome-ignore format: by their kind
export const FORMAT_TOOLS = [
  'highlight', 'highlightArea', 'underline', 'strikeout',
  'note', 'freetext', 'callout',
  'rectangle', 'ellipse', 'line', 'arrow', 'polygon', 'cloud', 'polyline', 'ink',
] as const;

/** All that make or change comments. */
export const COMMENT_TOOLS = [...FORMAT_TOOLS, 'textAnnotation', 'stamp', 'vertexHammer', 'inkEraser'] as const;

type ContentTool = 'addText' | 'editText' | 'editObject' | 'link' | 'redact' | 'signature' | 'clipArt';

/** Tools that draw a new field of a form. */
export const FIELD_TOOLS = {
  fieldText: 'text',
  fieldCheckbox: 'checkbox',
  fieldDropdown: 'dropdown',
  fieldRadio: 'radio',
  fieldListbox: 'listbox',
  fieldSignature: 'signature',
  fieldButton: 'button',
} as const satisfies Record<string, FieldKind>;
type FieldTool = 'fieldEdit' | keyof typeof FIELD_TOOLS;

/** What the pointer does on the pages. */
export type Tool = (typeof FOLLOW_TOOLS)[number] | (typeof COMMENT_TOOLS)[number] | ContentTool | FieldTool;

/** Tools that draw a shape by a drag. */
// biome-ignore format: by their kind
const SHAPE_TOOLS: readonly Tool[] = ['rectangle', 'ellipse', 'line', 'arrow', 'polygon', 'cloud', 'polyline'];

/** Tools that place one thing with a click, and give way to "select". */
const ONE_SHOT_TOOLS: readonly Tool[] = ['note', 'freetext', 'callout', 'stamp', 'addText', 'signature', 'clipArt'];

/** The tools with which one sees what is selected on the pages. With any other, Delete would take it unseen. */
const SHOWN_WITH: { readonly [Kind in Exclude<Deletable, 'pages' | 'content'>]: readonly Tool[] } = {
  comment: ['select'],
  textBlock: ['editText'],
  links: ['link'],
  fields: ['fieldEdit'],
  objects: ['select', 'editObject', 'signature'],
  pageObjects: ['editObject'],
};

/** Tools that change what the author of a document may have locked. */
const MODIFYING_TOOLS: { readonly [Modifying in Tool]?: string } = {
  addText: t('Texte'),
  editText: t('Modifier le texte'),
  link: t('Lien'),
  clipArt: t('Image'),
  fieldEdit: t('Modifier les champs'),
};

/** The tool in the user's hand, and what it draws with. */
export interface ToolSettings extends ToolFormat {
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

const isAmong = (tools: readonly Tool[], tool: Tool) => tools.includes(tool);

/** Nothing for all other tools. */
export const drawnField = (tool: Tool): FieldKind | undefined =>
  tool in FIELD_TOOLS ? FIELD_TOOLS[tool as keyof typeof FIELD_TOOLS] : undefined;

/** A press on a page then marks or places something. */
export const makesSomething = ({ tool }: Pick<ToolSettings, 'tool'>) => !isAmong(FOLLOW_TOOLS, tool);

/** How a tool places something: Enter does it too, in the middle of the view. Nothing for the other tools. */
export const placesBy = (tool: Tool) =>
  isAmong(SHAPE_TOOLS, tool) ? 'drag' : isAmong(ONE_SHOT_TOOLS, tool) || drawnField(tool) ? 'click' : undefined;

/** Whether one sees, with the tool in hand, that things of this kind are selected. */
export const showsSelected = (app: AppWindow, kind: keyof typeof SHOWN_WITH) =>
  SHOWN_WITH[kind].includes(app.get(toolSettings).tool);

function mayTake(app: AppWindow, tool: Tool) {
  if (app.get(documentState).following && !isAmong(FOLLOW_TOOLS, tool)) {
    setStatus(app, followNotice);
    return false;
  }
  const label = MODIFYING_TOOLS[drawnField(tool) ? 'fieldEdit' : tool];
  if (label && !mayModify(app, label)) return false;
  return isAmong(COMMENT_TOOLS, tool) ? mayComment(app) : tool !== 'redact' || mayRedact(app);
}

/** With its settings as they were when it was last in hand. */
export const chooseTool = (app: AppWindow, tool: Tool) => changeToolSettings(app, { tool });

/** A change without a tool is kept for the present one. */
export function changeToolSettings(app: AppWindow, change: Partial<ToolSettings>) {
  const { tool } = change;
  const present = app.get(toolSettings).tool;
  if (!tool) {
    app.set(toolSettings, change);
    return saveToolDefaults(present, app.get(toolSettings));
  }
  if (!mayTake(app, tool)) return;

  const kept = tool === present ? {} : { color: defaultColorFor(tool), subject: undefined, ...loadToolDefaults(tool) };
  app.set(toolSettings, { ...change, ...kept, ...(change.color && { color: change.color }) });
  for (const [kind, tools] of Object.entries(SHOWN_WITH))
    if (!tools.includes(tool)) selectOnPage(app, kind as keyof typeof SHOWN_WITH, null);
  if (isAmong(COMMENT_TOOLS, tool)) endHiding(app);
}

/** Lays down a tool that places things, as Escape does. Answers whether one was in hand. */
export function endPlacing(app: AppWindow) {
  if (!placesBy(app.get(toolSettings).tool)) return false;
  chooseTool(app, 'select');
  return true;
}

export function toolUsed(app: AppWindow) {
  const { tool } = app.get(toolSettings);
  const stays = isAmong(COMMENT_TOOLS, tool) && app.get(commentPrefs).keepTools;
  if (isAmong(ONE_SHOT_TOOLS, tool) && !stays) chooseTool(app, 'select');
}
