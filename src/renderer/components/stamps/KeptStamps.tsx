/*
 * Lists the stamps it is given, each with a preview, its label and a delete button, or shows a
 * hint when there are none. It holds no state: a deleted stamp disappears once the parent passes a
 * list without it.
 */
import type { CustomStamp } from '../../../core/comments/customStamp';
import { t } from '../../i18n';
import { IconButton } from '../kit/controls/Button';
import { StampPreview } from '../kit/pages/StampPreview';

interface KeptStampsProps {
  stamps: readonly CustomStamp[];
  onDelete(stamp: CustomStamp): void;
}

export function KeptStamps({ stamps, onDelete }: KeptStampsProps) {
  if (!stamps.length) return <p className="hint">{t('Aucun pour l’instant.')}</p>;
  return (
    <ul className="kept-stamps">
      {stamps.map(stamp => {
        // The id identifies the row, while the label is only shown and read out, so two stamps may
        // bear the same label.
        const { id, label } = stamp;
        return (
          <li key={id}>
            <div className="stamp-paper">
              <StampPreview stamp={stamp} />
            </div>
            <span className="spacer" title={label}>
              {label}
            </span>
            <IconButton
              icon="delete"
              label={t('Supprimer le tampon {label}', { label })}
              title={t('Supprimer ce tampon')}
              onClick={() => onDelete(stamp)}
            />
          </li>
        );
      })}
    </ul>
  );
}
