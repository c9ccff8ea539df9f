/*
 * Lists the chosen operations in the order they are done and lets the user move them one step at a
 * time. The order belongs to the parent: a move or a reset goes out through `onChange` and comes
 * back as a prop. With fewer than two active operations there is nothing to order, and nothing is
 * rendered.
 */
import type { MouseEvent } from 'react';
import { flushSync } from 'react-dom';
import {
  activeInOrder,
  BATCH_COMMAND_LABELS,
  type BatchCommand,
  isDefaultOrder,
  moveCommand,
} from '../../../../core/batch/batchCommands';
import { t } from '../../../i18n';
import { Button, IconButton } from '../../kit/controls/Button';
import { Row } from '../../kit/controls/fields';
import { useRowMoves } from '../../kit/gestures/useRowMoves';

interface BatchOrderProps {
  /** Null for the usual one. */
  order: readonly BatchCommand[] | null;
  active: ReadonlySet<BatchCommand>;
  onChange(order: BatchCommand[] | null): void;
}

/** In which order the chosen operations are done. */
export function BatchOrder({ order, active, onChange }: BatchOrderProps) {
  const meantCommand = useRowMoves<BatchCommand>();
  const shown = activeInOrder(order, active);
  if (shown.length < 2) return null;
  const isUsual = isDefaultOrder(order, active);

  /** The button keeps the focus, though its row is put elsewhere. */
  function move(command: BatchCommand, by: 1 | -1, click: MouseEvent<HTMLElement>) {
    // Taken before the move, because the clicked row changes place while the list around it stays.
    // The row is looked up again in it afterwards.
    const list = click.currentTarget.closest('ol');
    // The move and the lookup below both use the command returned here and not the argument, so
    // that focus follows the row that was really moved.
    const meant = meantCommand(command, by, click);
    // Rendered at once: without flushSync the query below would find the buttons with their old
    // `disabled` state, and focus could land on one that is about to be disabled.
    flushSync(() => onChange(moveCommand(order, active, meant, by)));
    const buttons = list?.querySelectorAll<HTMLButtonElement>(`[data-command="${meant}"] button`);
    const [up, down] = buttons ?? [];
    // Puts the button for the same direction first. When the second of three rows moves up, it
    // becomes the first and its up button is disabled, so focus goes to its down button instead of
    // being lost.
    const [same, other] = by < 0 ? [up, down] : [down, up];
    (same?.disabled ? other : same)?.focus({ preventScroll: true });
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a frame is not wanted
    <div role="group" aria-label={t('Ordre des opérations')} className="batch-order">
      <Row>
        <strong>{t('Ordre des opérations')}</strong>
        <span className="hint" role="status">
          {isUsual ? t('ordre habituel') : t('ordre choisi')}
        </span>
        <span className="spacer" />
        <Button disabled={isUsual} onClick={() => onChange(null)}>
          {t('Ordre habituel')}
        </Button>
      </Row>
      <ol>
        {shown.map((command, index) => {
          const name = t(BATCH_COMMAND_LABELS[command]);
          return (
            <li key={command} data-command={command}>
              <span>{`${index + 1}. ${name}`}</span>
              <IconButton
                icon="arrowUp"
                label={t('Monter {name}', { name })}
                title={t('Monter')}
                disabled={index === 0}
                onClick={click => move(command, -1, click)}
              />
              <IconButton
                icon="arrowDown"
                label={t('Descendre {name}', { name })}
                title={t('Descendre')}
                disabled={index === shown.length - 1}
                onClick={click => move(command, 1, click)}
              />
            </li>
          );
        })}
      </ol>
      <p className="hint">
        {t(
          'Avant : préparation des pages numérisées. Après : PDF/A ou norme, PDF/UA, profil de couleur, protection, Web, signature.',
        )}
      </p>
    </div>
  );
}
