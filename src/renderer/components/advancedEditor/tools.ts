/*
 * Looks up what a title bar button, ribbon entry or key asks for and runs it on the window. While
 * the editor's state holds a `closing`, the id goes to that object and the table is bypassed. The
 * groups are spread after the editor's own entries, so a group that repeated an id such as `save`
 * would replace it.
 */
import { advancedEditor } from '../../state/frame/frame';
import type { AppWindow } from '../../window/appWindow';
import { changesTools } from './changes/changesTools';
import { finish } from './closeEditor';
import { formatTools } from './formats/formatTools';
import { letterTools } from './letters/letterTools';
import { objectTools } from './objects/objectTools';
import { pageTools } from './pages/pageTools';
import { tableTools } from './tables/tableTools';
import { redoInEditor, undoInEditor } from './undo';

/** By their ids in `ADVANCED_TOOLS`. */
export type EditorTools = Readonly<Record<string, (app: AppWindow) => unknown>>;

/**
 * The factor applies to the scale of the moment: at scale 2, `zoomIn` asks for 2.5 and `zoomOut`
 * for 1.6. Without an open editor nothing happens.
 */
const zoomBy = (factor: number) => (app: AppWindow) => {
  const { editor } = app.get(advancedEditor);
  editor?.zoomTo(editor.scale * factor);
};

/** What the title bar, the ribbon and the keys can ask of the editor. */
const TOOLS: EditorTools = {
  save: app => finish(app, 'save'),
  print: app => finish(app, 'print'),
  close: app => finish(app),
  undo: undoInEditor,
  redo: redoInEditor,
  zoomIn: zoomBy(1.25),
  zoomOut: zoomBy(1 / 1.25),
  ...letterTools,
  ...formatTools,
  ...objectTools,
  ...tableTools,
  ...pageTools,
  ...changesTools,
};

/**
 * An id that the table lacks is passed over without an error.
 */
export function runTool(app: AppWindow, id: string) {
  const { closing } = app.get(advancedEditor);
  if (closing) closing.tool(id);
  else TOOLS[id]?.(app);
}
