/*
 * Draws the button for tracing a zone around a printed table. It stays pressed while the drawing
 * state in editorUi is of kind table.
 */
import { t } from '../../../i18n';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { useSlice } from '../../../window/hooks';
import { ToolButton } from '../ToolButton';

export const PrintedTableButton = () => (
  <ToolButton
    tool="printedTable"
    icon="grid"
    label={t('Tableau d’origine')}
    title={t('Tracer une zone autour d’un tableau de la page : il devient un tableau modifiable (lignes, colonnes)')}
    pressed={useSlice(editorUi, ({ drawing }) => drawing?.kind === 'table')}
  />
);
