/*
 * Lists the overlays with a short description of each, and reports clicks by index. It changes
 * nothing itself: the caller edits the document and passes the new list back in.
 */
import './letterhead.css';
import type { Overlay } from '../../../../core/decorations/overlays';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { describePages } from '../describePages';

interface OverlayListDialogProps {
  /** In the order in which they are laid. */
  overlays: readonly Overlay[];
  /**
   * A position in `overlays`, counted from 0, although the list shows numbers from 1. It holds
   * only for the list as rendered.
   */
  onEdit(index: number): void;
  onRemove(index: number): void;
  onAdd(): void;
  onClose(): void;
}

export function OverlayListDialog({ overlays, onEdit, onRemove, onAdd, onClose }: OverlayListDialogProps) {
  return (
    <Dialog
      title={t('Papier à en-tête et superpositions')}
      aside={<Button onClick={onAdd}>{t('Ajouter une superposition…')}</Button>}
      onClose={onClose}
    >
      <p className="hint">
        {t(
          'Les superpositions sont appliquées dans l’ordre de la liste (par exemple un papier à en-tête derrière, puis un cachet par-dessus).',
        )}
      </p>
      <ol className="overlay-list">
        {overlays.map((overlay, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be laid twice
          <li key={index}>
            <span title={overlay.name}>
              {index + 1}. {overlay.name} — {describeOverlay(overlay)}
            </span>
            <Button onClick={() => onEdit(index)}>{t('Modifier…')}</Button>
            <Button onClick={() => onRemove(index)}>{t('Retirer')}</Button>
          </li>
        ))}
      </ol>
    </Dialog>
  );
}

/**
 * Joins the facts in a fixed order. An overlay behind the content, on odd pages, laid page by page
 * and once gives « derrière », its pages, « impaires », « page à page », « sans répétition ».
 */
function describeOverlay({ behind, range, pageByPage, once }: Overlay) {
  const facts = [behind ? t('derrière') : t('par-dessus'), describePages(range)];
  if (range.parity) facts.push(range.parity === 'odd' ? t('impaires') : t('paires'));
  if (pageByPage) facts.push(t('page à page'));
  // `once` has a meaning only page by page; without that mode it goes unmentioned.
  if (pageByPage && once) facts.push(t('sans répétition'));
  return facts.join(', ');
}
