import { useState } from 'react';
import {
  addCell,
  insertColumn,
  insertRow,
  mergeCells,
  resizeTable,
  selectionBounds,
  setCellScope,
  splitCell,
  splitCellInTwo,
  toggleHeader,
} from '../../../../core/accessibility/zones/editGrid';
import type { CellScope, TableGrid } from '../../../../core/accessibility/zones/readingZone';
import { cellAt, MOST_COLUMNS, MOST_ROWS } from '../../../../core/accessibility/zones/tableGrid';
import { validateTable } from '../../../../core/accessibility/zones/validateZones';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { type Option, Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { MenuButton } from '../../kit/menus/MenuButton';
import { CellHeaders } from './CellHeaders';
import { withTable } from './editZones';
import { type Square, TableCells } from './TableCells';
import { useZoneText, type ZonePlace } from './useZoneText';

const SCOPES: readonly Option<CellScope | undefined>[] = [
  { value: undefined, label: t('automatique') },
  { value: 'None', label: t('non définie') },
  { value: 'Row', label: t('ligne') },
  { value: 'Column', label: t('colonne') },
  { value: 'Both', label: t('les deux') },
];

interface TableEditorProps {
  place: ZonePlace;
  table: TableGrid;
  onChange(change: (table: TableGrid) => TableGrid): void;
}

/** The cells of a table, as its tags will have them. */
export function TableEditor({ place, table, onChange }: TableEditorProps) {
  const { rows, cols, cells } = table;
  const [selection, setSelection] = useState<{ anchor: Square; focus: Square }>({ anchor: [0, 0], focus: [0, 0] });
  const inside = ([row, col]: Square): Square => [Math.min(row, rows - 1), Math.min(col, cols - 1)];
  const [anchor, focus] = [inside(selection.anchor), inside(selection.focus)];
  const [top, left, bottom, right] = selectionBounds(table, ...anchor, ...focus);
  const selected = new Set(cells.filter(({ row, col }) => row >= top && row <= bottom && col >= left && col <= right));
  const squares = Array.from(selected, ({ row, col }): Square => [row, col]);
  const cell = cellAt(table, ...anchor);
  const isMerged = !!cell && (cell.rowSpan > 1 || cell.colSpan > 1);
  const areHeaders = selected.size > 0 && [...selected].every(({ header }) => header);
  const faults = validateTable(table);

  const add = (label: string, change: (table: TableGrid) => TableGrid) => ({ label, onClick: () => onChange(change) });
  return (
    <div className="table-editor">
      <Row>
        <SizeField
          place={place}
          label={t('Lignes')}
          value={rows}
          most={MOST_ROWS}
          resize={(table, rows) => resizeTable(table, rows, table.cols)}
        />
        <SizeField
          place={place}
          label={t('Colonnes')}
          value={cols}
          most={MOST_COLUMNS}
          resize={(table, cols) => resizeTable(table, table.rows, cols)}
        />
      </Row>
      <TableCells
        table={table}
        selected={selected}
        focus={focus}
        onSelect={(square, extending) => setSelection({ anchor: extending ? anchor : square, focus: square })}
      />
      <div className="cell-tools">
        <Button
          title={t('Fusionner les cellules sélectionnées')}
          disabled={top === bottom && left === right}
          onClick={() => onChange(table => mergeCells(table, top, left, bottom, right))}
        >
          {t('Fusionner')}
        </Button>
        <Button
          title={t('Diviser la cellule fusionnée')}
          disabled={!isMerged}
          onClick={() => onChange(table => splitCell(table, ...anchor))}
        >
          {t('Diviser')}
        </Button>
        <Button
          title={t('Diviser la cellule verticalement (deux cellules côte à côte)')}
          disabled={!cell || cols >= MOST_COLUMNS}
          onClick={() => onChange(table => splitCellInTwo(table, ...anchor, 'vertical'))}
        >
          {t('Diviser ⇆')}
        </Button>
        <Button
          title={t('Diviser la cellule horizontalement (deux cellules l’une sous l’autre)')}
          disabled={!cell || rows >= MOST_ROWS}
          onClick={() => onChange(table => splitCellInTwo(table, ...anchor, 'horizontal'))}
        >
          {t('Diviser ⇅')}
        </Button>
        <Button
          title={t('Cellules d’en-tête (TH) ou de données (TD)')}
          aria-pressed={areHeaders}
          onClick={() => onChange(table => toggleHeader(table, squares))}
        >
          {t('Cellule d’en-tête')}
        </Button>
        <MenuButton
          label={t('Ajouter…')}
          items={[
            add(t('une ligne avant'), table => insertRow(table, ...anchor, 'before')),
            add(t('une ligne après'), table => insertRow(table, ...anchor, 'after')),
            add(t('une colonne avant'), table => insertColumn(table, ...anchor, 'before')),
            add(t('une colonne après'), table => insertColumn(table, ...anchor, 'after')),
            add(t('une cellule avant'), table => addCell(table, ...anchor, 'before')),
            add(t('une cellule après'), table => addCell(table, ...anchor, 'after')),
          ]}
        />
      </div>
      {areHeaders && (
        <ScopeSelect
          scopes={new Set(Array.from(selected, ({ scope }) => scope))}
          onChange={scope => onChange(table => setCellScope(table, squares, scope))}
        />
      )}
      {cell && <CellHeaders place={place} table={table} cell={cell} onChange={onChange} />}
      {faults.map(fault => (
        <p key={fault} className="hint">
          {fault}
        </p>
      ))}
    </div>
  );
}

interface SizeFieldProps {
  place: ZonePlace;
  label: string;
  value: number;
  most: number;
  resize(table: TableGrid, size: number): TableGrid;
}

/** A number that is typed counts once it is whole: "12" begins with a 1, and a table of one row has lost the others. */
function SizeField({ place, label, value, most, resize }: SizeFieldProps) {
  const text = useZoneText(place, label, String(value), (zone, typed) =>
    Number(typed) >= 1 ? withTable(table => resize(table, Number(typed)))(zone) : zone,
  );
  return (
    <label className="labelled">
      {label}
      <NumberField
        {...text}
        value={Number(text.value)}
        min={0}
        max={most}
        aria-valuemin={1}
        onChange={size => text.onChange({ target: { value: String(size) } })}
      />
    </label>
  );
}

interface ScopeSelectProps {
  scopes: ReadonlySet<CellScope | undefined>;
  onChange(scope: CellScope | undefined): void;
}

function ScopeSelect({ scopes, onChange }: ScopeSelectProps) {
  const [scope] = scopes;
  const areSeveral = scopes.size > 1;
  return (
    <Select<CellScope | undefined | 'several'>
      label={t('Portée de l’en-tête')}
      value={areSeveral ? 'several' : scope}
      options={areSeveral ? [{ value: 'several', label: t('(plusieurs)') }, ...SCOPES] : SCOPES}
      onChange={scope => scope !== 'several' && onChange(scope)}
    />
  );
}
