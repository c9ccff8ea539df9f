/*
 * Draws a file of the portfolio with a tick box, a cell for each column and its buttons, in the
 * same markup for lines and tiles. The list owns all state but the hovering, and hears of
 * everything through the callbacks. A click previews the file unless it hit a button or an input,
 * and a double click opens it if that is allowed. A click on an editable cell asks the list for
 * typing, which comes back as `typed` and puts a field in one cell.
 */
import { useState } from 'react';
import type { PortfolioField } from '../../../../core/attachments/portfolio';
import type { Attachment } from '../../../../core/document/attachment';
import { t } from '../../../i18n';
import { useSlice } from '../../../window/hooks';
import { IconButton } from '../../kit/controls/Button';
import { EntryButtons } from '../EntryButtons';
import type { EntryActions } from '../entryActions';
import { attachmentsEditable } from '../mayAttach';
import { CellField } from './CellField';
import { cellText } from './cellText';
import { TileImage } from './TileImage';

interface FileRowProps {
  file: Attachment;
  columns: readonly PortfolioField[];
  isTiled: boolean;
  /** The one in hand. */
  isCurrent: boolean;
  /**
   * Ticked, previewed and current are independent of each other: one row is current for the keys,
   * while others can be ticked or have their preview open.
   */
  isTicked: boolean;
  isPreviewed: boolean;
  /** What is being typed of it. */
  typed: PortfolioField | undefined;
  actions: EntryActions;
  onFocus(): void;
  onTick(): void;
  onPreview(): void;
  onMenu(x: number, y: number): void;
  onType(field: PortfolioField): void;
  /**
   * Ends the typing; `byKey` is true when the focus should return to the row.
   */
  onTyped(byKey: boolean): void;
}

/**
 * The name is missing on purpose of the click: a click on it reaches the row and opens the
 * preview. It is typed through the rename action instead.
 */
const TYPED_HERE: readonly PortfolioField['kind'][] = ['description', 'text', 'date', 'number'];

/** A file as a line or as a tile. */
export function FileRow(props: FileRowProps) {
  const { file, columns, isTiled, isCurrent, isTicked, isPreviewed, typed, actions } = props;
  const { name, description } = file;
  const editable = useSlice(attachmentsEditable);
  // A long list would be slow with all its buttons.
  const [isHovered, setIsHovered] = useState(false);
  // Only the current row and what is in it can be reached with Tab, so a long list is a single
  // stop.
  const tabIndex = isCurrent ? 0 : -1;
  // What has no column is typed in place of the name.
  const typedIn =
    typed &&
    (columns.find(({ key, kind }) => key === typed.key || (kind === typed.kind && kind === 'description')) ??
      columns.find(({ kind }) => kind === 'name') ??
      columns[0]);

  function cellOf(field: PortfolioField) {
    // `typedIn` is the column that gives its place, `typed` the field that is typed, and they can
    // differ. Tiles have the name as their only column, so a description is typed in the cell of
    // the name. A column of descriptions is found by its kind even under another key.
    if (typed && field === typedIn) return <CellField file={file} field={typed} onDone={props.onTyped} />;
    const text = cellText(file, field);
    // Without the right to change, or for a kind that isn't typed here, the cell is plain text and
    // its clicks go to the row.
    if (!editable || !TYPED_HERE.includes(field.kind)) return text;
    return (
      <button
        type="button"
        className="plain cell"
        title={t('Cliquer pour modifier')}
        aria-label={`${field.label} : ${text}`}
        tabIndex={tabIndex}
        onClick={() => props.onType(field)}
      >
        {text}
      </button>
    );
  }

  return (
    <tr
      tabIndex={tabIndex}
      title={typed ? undefined : (description && t(description)) || name}
      aria-current={isPreviewed || undefined}
      onPointerEnter={() => setIsHovered(true)}
      onPointerLeave={() => setIsHovered(false)}
      onFocus={props.onFocus}
      onClick={({ target }) => (target as Element).closest('button, input') || props.onPreview()}
      onDoubleClick={() => !typed && actions.open.enabled && actions.open.run()}
      onContextMenu={click => {
        // While typing, the field keeps the browser's own menu with its copy and paste.
        if (typed) return;
        click.preventDefault();
        props.onMenu(click.clientX, click.clientY);
      }}
    >
      <td className="tick">
        <input
          type="checkbox"
          aria-label={t('Sélectionner {name}', { name })}
          tabIndex={tabIndex}
          checked={isTicked}
          onChange={props.onTick}
          onDoubleClick={click => click.stopPropagation()}
        />
      </td>
      {isTiled && (
        <td className="picture">
          <TileImage file={file} />
        </td>
      )}
      {columns.map((field, at) => (
        <td key={field.key} style={{ gridColumn: at + 2 }}>
          {cellOf(field)}
        </td>
      ))}
      <td className="entry-buttons">
        {(isHovered || isCurrent) &&
          (isTiled ? (
            <EntryButtons
              actions={actions}
              shown={['open', 'describe', 'rename', 'save', 'remove']}
              tabIndex={tabIndex}
            />
          ) : (
            <IconButton
              icon="more"
              label={t('Actions sur {name}', { name })}
              aria-haspopup="menu"
              tabIndex={tabIndex}
              onClick={({ currentTarget }) => {
                // The menu opens at the lower left corner of the button, in the same window
                // coordinates that a right click gives.
                const { left, bottom } = currentTarget.getBoundingClientRect();
                props.onMenu(left, bottom);
              }}
              onDoubleClick={click => click.stopPropagation()}
            />
          ))}
      </td>
    </tr>
  );
}
