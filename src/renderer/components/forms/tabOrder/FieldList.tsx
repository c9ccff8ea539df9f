import { type KeyboardEvent, type MouseEvent, useState } from 'react';
import { flushSync } from 'react-dom';
import { FIELD_KIND_LABELS } from '../../../../core/forms/fieldKinds';
import { labelOf } from '../../../../core/forms/fields/formField';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { removeFields } from '../../../state/forms/fieldEditing';
import { selection } from '../../../state/selection';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { pressable } from '../../kit/controls/buttonBar';
import { useRowMoves } from '../../kit/gestures/useRowMoves';
import { LongList } from '../../kit/lists/LongList';
import { moveField } from './changeTabOrder';
import { type FieldListRow, isField, type ListedField, rowKey } from './listedFields';
import { openField, showField } from './showField';

interface FieldListProps {
  rows: readonly FieldListRow[];
  onMenu(listed: ListedField, at: { x: number; y: number }): void;
}

/** One stop for Tab, then the arrows; the buttons of the row there come next. */
export function FieldList({ rows, onMenu }: FieldListProps) {
  const app = useAppWindow();
  const edition = useSlice(documentState, ({ edition }) => edition);
  const selected = useSlice(selection, ({ fields }) => fields);
  const selectedKeys = selected?.ids.map(id => rowKey(selected.pageId, id)) ?? [];
  const [selectedKey] = selectedKeys;
  const [focusedKey, setFocusedKey] = useState<string>();
  const fields = rows.filter(isField);
  const fieldWith = (key: string | undefined) => fields.find(field => field.key === key);
  const tabStop = (fieldWith(focusedKey) ?? fieldWith(selectedKey) ?? fields[0])?.key;
  const movedRow = useRowMoves<ListedField>();

  function takeKey(press: KeyboardEvent<HTMLElement>) {
    const { key, target, currentTarget, ctrlKey, altKey, shiftKey } = press;
    const row = (target as HTMLElement).closest<HTMLElement>('[data-row]');
    const at = fields.findIndex(field => field.key === row?.dataset.row);
    const present = fields[at];
    if (!present || ctrlKey || altKey || shiftKey) return;
    const steps = { ArrowUp: fields[at - 1], ArrowDown: fields[at + 1], Home: fields[0], End: fields.at(-1) };
    let next = steps[key as keyof typeof steps];
    if (next) flushSync(() => next && showField(app, next));
    // The window would take it for the selected pages.
    else if (key === 'Delete') next = remove(present, at);
    else return;
    press.preventDefault();
    buttonIn(currentTarget, next?.key, 0)?.focus();
  }

  /** With those that are selected beside it. Gives the one that follows. */
  function remove({ page, field }: ListedField, at: number) {
    const ids = selected?.pageId === page.id && selected.ids.includes(field.id) ? selected.ids : [field.id];
    const isStaying = (listed: ListedField) => listed.page !== page || !ids.includes(listed.field.id);
    const going = fields.filter(listed => !isStaying(listed)).map(({ field }) => field);
    flushSync(() => removeFields(app, new Map([[page.id, going]])));
    return fields.slice(at).find(isStaying) ?? fields.slice(0, at).findLast(isStaying);
  }

  /** The button keeps the focus, though its row is put elsewhere. */
  function move(listed: ListedField, by: 1 | -1, click: MouseEvent<HTMLElement>) {
    const moved = movedRow(listed, by, click);
    const list = click.currentTarget.closest('.field-list');
    flushSync(() => moveField(app, moved.page.id, moved.field.id, by));
    buttonIn(list, moved.key, by < 0 ? 1 : 2)?.focus({ preventScroll: true });
  }

  return (
    <LongList
      role="group"
      aria-label={t('Champs du formulaire')}
      className="field-list"
      rows={rows}
      selectedKey={selectedKey}
      arrangement={edition}
      onKeyDown={takeKey}
      onFocus={({ target }) => setFocusedKey(target.closest<HTMLElement>('[data-row]')?.dataset.row)}
      onBlur={() => setFocusedKey(undefined)}
    >
      {row =>
        isField(row) ? (
          <FieldRow
            row={row}
            isSelected={selectedKeys.includes(row.key)}
            isTabStop={row.key === tabStop}
            onSelect={() => showField(app, row)}
            onOpen={() => openField(app, row)}
            onMenu={at => onMenu(row, at)}
            onMove={(by, click) => move(row, by, click)}
          />
        ) : (
          <h3>
            {t('Page')} {row.index + 1}
          </h3>
        )
      }
    </LongList>
  );
}

function buttonIn(list: Element | null, rowKey: string | undefined, place: number) {
  const rows = [...(list?.querySelectorAll<HTMLElement>('[data-row]') ?? [])];
  return rows.find(({ dataset }) => dataset.row === rowKey)?.querySelectorAll('button')[place];
}

interface FieldRowProps {
  row: ListedField;
  isSelected: boolean;
  isTabStop: boolean;
  onSelect(): void;
  onOpen(): void;
  onMenu(at: { x: number; y: number }): void;
  onMove(by: 1 | -1, click: MouseEvent<HTMLElement>): void;
}

function FieldRow({ row, isSelected, isTabStop, onSelect, onOpen, onMenu, onMove }: FieldRowProps) {
  const { field, number, isLast } = row;
  const [name, kind] = [labelOf(field), t(FIELD_KIND_LABELS[field.kind])];
  const moves = [
    ['▲', t('Plus tôt dans l’ordre de tabulation'), number > 1, -1],
    ['▼', t('Plus tard dans l’ordre de tabulation'), !isLast, 1],
  ] as const;
  const tabIndex = isTabStop ? 0 : -1;
  return (
    <div className="field-row">
      <Button
        kind="plain"
        aria-label={`${number}. ${name}, ${kind}`}
        aria-current={isSelected || undefined}
        title={field.tooltip || name}
        tabIndex={tabIndex}
        onClick={onSelect}
        onDoubleClick={onOpen}
        onKeyDown={press => {
          if (press.key !== 'Enter') return;
          press.preventDefault();
          if (!press.repeat) onOpen();
        }}
        onContextMenu={click => {
          click.preventDefault();
          onMenu({ x: click.clientX, y: click.clientY });
        }}
      >
        <span>{number}.</span>
        <b>{name}</b>
        <span className="hint">{kind}</span>
      </Button>
      {moves.map(([sign, label, canMove, by]) => (
        <Button
          key={sign}
          kind="plain"
          className="icon"
          title={label}
          aria-label={label}
          tabIndex={tabIndex}
          {...pressable(canMove, (click: MouseEvent<HTMLElement>) => onMove(by, click))}
        >
          {sign}
        </Button>
      ))}
    </div>
  );
}
