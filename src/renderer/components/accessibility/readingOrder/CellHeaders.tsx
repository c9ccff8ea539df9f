import { generateHeaderIds, headerIds, setCellHeaders, setCellId } from '../../../../core/accessibility/zones/editGrid';
import type { TableCell, TableGrid } from '../../../../core/accessibility/zones/readingZone';
import { t } from '../../../i18n';
import { Button, IconButton } from '../../kit/controls/Button';
import { Field } from '../../kit/controls/fields';
import { MenuButton } from '../../kit/menus/MenuButton';
import { withTable } from './editZones';
import { useZoneText, type ZonePlace } from './useZoneText';

interface CellHeadersProps {
  place: ZonePlace;
  table: TableGrid;
  cell: TableCell;
  onChange(change: (table: TableGrid) => TableGrid): void;
}

/** What a cell is called, and the header cells that speak for it. */
export function CellHeaders({ place, table, cell, onChange }: CellHeadersProps) {
  const { row, col, id = '', headers = [] } = cell;
  const idField = useZoneText(place, `${row} ${col}`, id, (zone, id) =>
    withTable(table => setCellId(table, row, col, id))(zone),
  );
  const others = headerIds(table).filter(other => other !== id && !headers.includes(other));
  const setHeaders = (headers: readonly string[]) => onChange(table => setCellHeaders(table, row, col, headers));
  return (
    <>
      <Field label={t('ID de la cellule')}>
        <input placeholder={t('Aucun')} autoComplete="off" spellCheck={false} {...idField} />
      </Field>
      <div className="cell-headers">
        <span>{t('En-têtes de la cellule (ID)')}</span>
        {headers.length ? (
          <ul>
            {headers.map(header => (
              <li key={header}>
                {header}
                <IconButton
                  icon="dismiss"
                  label={t('Retirer l’en-tête {id}', { id: header })}
                  title={t('Retirer cet en-tête')}
                  onClick={() => setHeaders(headers.filter(other => other !== header))}
                />
              </li>
            ))}
          </ul>
        ) : (
          <p className="hint">{t('aucun')}</p>
        )}
        {others.length ? (
          <MenuButton
            label={t('Ajouter un en-tête…')}
            items={others.map(other => ({ label: other, onClick: () => setHeaders([...headers, other]) }))}
          />
        ) : (
          <p className="hint">{t('Aucun en-tête avec ID')}</p>
        )}
        <Button
          title={t(
            'Donne un ID aux cellules d’en-tête qui n’en ont pas, puis associe à chaque cellule les en-têtes de sa colonne et de sa ligne',
          )}
          onClick={() => onChange(table => generateHeaderIds(table, place.zoneId))}
        >
          {t('Générer les ID d’en-tête')}
        </Button>
      </div>
    </>
  );
}
