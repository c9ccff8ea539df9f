import { t } from '../../../i18n';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { focusViewer } from '../../kit/keys/viewerKeys';
import type { EditorTools } from '../tools';
import { changeRowsOrColumns } from './changeTables';

/** The next rectangle that is drawn on a page names the table. Once more, and nothing is drawn. */
function drawAroundTable(app: AppWindow) {
  if (app.get(editorUi).drawing?.kind === 'table') return app.set(editorUi, { drawing: null, message: '' });
  finishTyping(app);
  app.set(editorUi, {
    drawing: { kind: 'table' },
    message: t('Tracez un rectangle autour du tableau d’origine (Échap : annuler).'),
  });
  focusViewer();
}

/** What makes tables, and changes the selected one. */
export const tableTools: EditorTools = {
  table: app => app.set(editorUi, { dialog: 'table' }),
  printedTable: drawAroundTable,
  addRow: app => changeRowsOrColumns(app, 'addRow'),
  removeRow: app => changeRowsOrColumns(app, 'removeRow'),
  addColumn: app => changeRowsOrColumns(app, 'addCol'),
  removeColumn: app => changeRowsOrColumns(app, 'removeCol'),
};
