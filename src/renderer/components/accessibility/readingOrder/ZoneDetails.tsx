/*
 * Shows the fields and hints that suit the type of one zone: a description, a note on captions or
 * the editor of a table. Both editors know their zone by page and id and hand over functions from
 * the old zone to the new one, so a change starts from the zone as it is when applied.
 */
import type { ReadingZone, TableGrid } from '../../../../core/accessibility/zones/readingZone';
import { ALT_TYPES, zoneRects } from '../../../../core/accessibility/zones/readingZones';
import { t } from '../../../i18n';
import { changeZone } from '../../../state/readingZones';
import { useAppWindow } from '../../../window/hooks';
import { Field } from '../../kit/controls/fields';
import { withTable } from './editZones';
import { TableEditor } from './TableEditor';
import { useZoneText } from './useZoneText';

interface ZoneDetailsProps {
  pageId: string;
  zone: ReadingZone;
}

/** What can be said of the selected zone. */
export function ZoneDetails({ pageId, zone }: ZoneDetailsProps) {
  const app = useAppWindow();
  const { id, type, table } = zone;
  const n = zoneRects(zone).length;
  // `withTable` gives back the same zone if the editor returns the same table.
  const changeTable = (change: (table: TableGrid) => TableGrid) => changeZone(app, pageId, id, withTable(change));
  return (
    <div className="zone-details">
      {n > 1 && <p className="hint">{t('Zone en {n} parties (Ctrl + tracé pour en retirer).', { n })}</p>}
      {ALT_TYPES.has(type) && <AltText pageId={pageId} zone={zone} />}
      {type === 'FigureCaption' && (
        <p className="hint">{t('Les images de la zone forment la figure, son texte la légende (Caption).')}</p>
      )}
      {type === 'Table' && table && <TableEditor place={{ pageId, zoneId: id }} table={table} onChange={changeTable} />}
    </div>
  );
}

function AltText({ pageId, zone: { id, type, alt = '' } }: ZoneDetailsProps) {
  // A missing description and an empty one count as equal: a field left empty gives back the same
  // zone, not a copy with an empty `alt`.
  const text = useZoneText({ pageId, zoneId: id }, 'alt', alt, (zone, alt) =>
    (zone.alt ?? '') === alt ? zone : { ...zone, alt },
  );
  return (
    <Field label={t('Texte de remplacement')}>
      <textarea
        spellCheck
        rows={3}
        placeholder={
          type === 'Formula'
            ? t('Ce que dit la formule, pour les lecteurs d’écran')
            : t('Ce que montre l’image, pour les lecteurs d’écran')
        }
        {...text}
      />
    </Field>
  );
}
