/*
 * Draws the folders and files of a portfolio as a table or as tiles, and takes the keys for both.
 * Which row is current, what is being typed and which menu is open are kept here; the ticks, the
 * sorting, the open folder and the preview belong to the parent and go through its callbacks.
 * `useEntryActions` supplies what buttons, menu and keys do with a file, and calls back here for
 * typing and removing. Focusing a row makes it the current one, so moving about means moving the
 * focus.
 */
import { type CSSProperties, type KeyboardEvent, useRef, useState } from 'react';
import { type PortfolioField, standardField } from '../../../../core/attachments/portfolio';
import type { Attachment } from '../../../../core/document/attachment';
import { t } from '../../../i18n';
import { Icon } from '../../../icons/Icon';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { Button, IconButton } from '../../kit/controls/Button';
import { stepFor } from '../../kit/keys/focus';
import { EntryMenu } from '../EntryMenu';
import { useEntryActions } from '../entryActions';
import { attachmentsEditable } from '../mayAttach';
import { FileRow } from './FileRow';
import { removeFiles, removePortfolioFolder } from './portfolioActions';

interface Folder {
  name: string;
  path: string;
  /** Of all files in it, at any depth. */
  count: number;
}

interface PortfolioEntriesProps {
  isTiled: boolean;
  folders: readonly Folder[];
  files: readonly Attachment[];
  fields: readonly PortfolioField[];
  sortedBy: { key: string; ascending: boolean } | undefined;
  onSort(key: string): void;
  ticked: ReadonlySet<string>;
  onTick(ticked: ReadonlySet<string>): void;
  onEnter(path: string): void;
  /** The file whose preview is open. */
  previewed: string | undefined;
  onPreview(id: string): void;
}

const NAME = standardField('name');

/** In pixels. */
const WIDTHS: Partial<Record<PortfolioField['kind'], number>> = {
  name: 112,
  description: 130,
  folder: 110,
  text: 110,
};
/**
 * Kinds that aren't in the table, such as dates and numbers, get 70.
 */
const widthOf = ({ kind }: PortfolioField) => WIDTHS[kind] ?? 70;

/** One stop for Tab. The folders come first. */
export function PortfolioEntries(props: PortfolioEntriesProps) {
  const { isTiled, folders, files, fields, sortedBy, onSort, ticked, onTick, onEnter, previewed, onPreview } = props;
  const app = useAppWindow();
  const editable = useSlice(attachmentsEditable);
  const [currentKey, setCurrentKey] = useState<string>();
  // At most one field is open at a time; starting another replaces it.
  const [typing, setTyping] = useState<{ id: string; field: PortfolioField } | null>(null);
  const [menu, setMenu] = useState<{ x: number; y: number; file: Attachment } | null>(null);
  const list = useRef<HTMLTableSectionElement>(null);

  // In the order in which the rows are drawn, since `focusRow` finds a row by the place of its
  // key. Folders are known by their path and files by their id.
  const keys = [...folders.map(({ path }) => path), ...files.map(({ id }) => id)];
  // If the current entry has gone, through removal or another folder, the first takes its place,
  // so that Tab still finds a row.
  const current = keys.includes(currentKey ?? '') ? currentKey : keys[0];
  const shown = fields.filter(({ shown }) => shown);
  // Tiles show the name alone. So does a table whose columns are all hidden, which would otherwise
  // have nothing to show.
  const columns = isTiled || shown.length === 0 ? [NAME] : shown;

  const rows = () => Array.from(list.current?.rows ?? []);
  // A key that isn't there gives the place -1, which has no row, and the focus stays.
  const focusRow = (key: string | undefined) => rows()[keys.indexOf(key ?? '')]?.focus();
  const actionsOf = useEntryActions({
    type: ({ id }, what) => setTyping({ id, field: standardField(what) }),
    remove: file => {
      // Before the removal, as the focus would be lost with the row.
      focusRow(neighbourOf(file.id));
      void removeFiles(app, [file]);
    },
  });

  function neighbourOf(key: string) {
    const at = keys.indexOf(key);
    // The next one, or the previous at the end: of `a b c`, `b` gives `c` and `c` gives `b`. An
    // only entry gives undefined.
    return keys[at + 1] ?? keys[at - 1];
  }

  /** An open preview goes along. */
  function goTo(row: HTMLElement) {
    row.focus();
    // The rows count the folders too: behind two folders, row 3 is the file at 1. A folder gives a
    // negative place and thus no file, so the preview stays as it is.
    const file = files[rows().indexOf(row as HTMLTableRowElement) - folders.length];
    if (file && previewed) onPreview(file.id);
  }

  function tick(id: string) {
    // A copy, because the set belongs to the parent. `delete` returns false if the id wasn't in
    // it, and then it is added.
    const now = new Set(ticked);
    if (!now.delete(id)) now.add(id);
    onTick(now);
  }

  function takeKey(press: KeyboardEvent) {
    const { key, ctrlKey, altKey, metaKey, shiftKey, target } = press;
    if (ctrlKey || altKey || metaKey || shiftKey || press.defaultPrevented) return;
    // Keys pressed in a field, a tick box or a button of the row are theirs: Delete while typing
    // must not remove the file.
    if (!(target as Element).matches('tr')) return;
    const folder = folders.find(({ path }) => path === current);
    const file = files.find(({ id }) => id === current);
    const actions = file && actionsOf(file);
    // Enter, F2, Delete and Space act on a file, only Enter and Delete on a folder. `current` is
    // the key of one or the other, so the cases for files fall through when a folder is in hand.
    const action =
      (actions && { Enter: actions.open, F2: actions.rename, Delete: actions.remove }[key]) ??
      (file && key === ' ' ? { enabled: true, run: () => tick(file.id) } : undefined) ??
      (folder && key === 'Enter' ? { enabled: true, run: () => onEnter(folder.path) } : undefined) ??
      (folder && key === 'Delete'
        ? { enabled: editable, run: () => removePortfolioFolder(app, folder.path) }
        : undefined);
    // Left and right move only among tiles.
    const next = stepFor(key, 'vertical', rows()) ?? (isTiled ? stepFor(key, 'horizontal', rows()) : undefined);
    if (!action && !next) return;
    // Also for an action that is disabled: the key is taken but does nothing. Keys that mean
    // nothing here are left to the browser.
    press.preventDefault();
    if (next) goTo(next);
    if (action?.enabled) void action.run();
  }

  const folderRow = ({ name, path, count }: Folder) => {
    // As with the files, only the current row and its buttons can be reached with Tab.
    const tabIndex = path === current ? 0 : -1;
    return (
      <tr
        key={path}
        tabIndex={tabIndex}
        title={t('Dossier « {name} » : double-clic pour l’ouvrir', { name })}
        onFocus={() => setCurrentKey(path)}
        onDoubleClick={() => onEnter(path)}
      >
        <td className="picture">
          <Icon name="folder" />
        </td>
        <td className="folder-name">{isTiled ? name : `${name} (${count})`}</td>
        <td className="entry-buttons">
          <IconButton icon="open" label={t('Ouvrir le dossier')} tabIndex={tabIndex} onClick={() => onEnter(path)} />
          <IconButton
            icon="delete"
            label={t('Retirer le dossier et ses fichiers')}
            disabled={!editable}
            tabIndex={tabIndex}
            onClick={() => removePortfolioFolder(app, path)}
            onDoubleClick={click => click.stopPropagation()}
          />
        </td>
      </tr>
    );
  };

  const fileRow = (file: Attachment) => {
    const { id } = file;
    return (
      <FileRow
        key={id}
        file={file}
        columns={columns}
        isTiled={isTiled}
        isCurrent={id === current}
        isTicked={ticked.has(id)}
        isPreviewed={id === previewed}
        typed={typing?.id === id ? typing.field : undefined}
        actions={actionsOf(file)}
        onFocus={() => setCurrentKey(id)}
        onTick={() => tick(id)}
        onPreview={() => onPreview(id)}
        onMenu={(x, y) => setMenu({ x, y, file })}
        onType={field => setTyping({ id, field })}
        onTyped={byKey => {
          setTyping(null);
          // Only after a key. Who has clicked elsewhere to end the typing keeps the focus there.
          if (byKey) focusRow(id);
        }}
      />
    );
  };

  // Each column has its width as the least and grows in proportion to it: a name gets
  // `minmax(112px, 112fr)`, so wider kinds also take more of the free space.
  const template = columns.map(field => `minmax(${widthOf(field)}px, ${widthOf(field)}fr)`).join(' ');
  // Starts at 56 and adds 8 to each column: a name and a date need 56 + 120 + 78 = 254 pixels.
  const leastWidth = columns.reduce((sum, field) => sum + widthOf(field) + 8, 2 * 24 + 8);
  return (
    <div
      className={classes('portfolio-entries', isTiled && 'tiles')}
      style={{ '--columns': template, '--least-width': `${leastWidth}px` } as CSSProperties}
    >
      {/* biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: its rows take keys */}
      <table role="grid" aria-label={t('Pièces jointes')}>
        {!isTiled && (
          <thead>
            <tr>
              <th />
              {columns.map(({ key, label }) => {
                // Undefined for a column that isn't sorted by, which then has neither the sign nor
                // `aria-sort`.
                const direction = sortedBy?.key === key ? (sortedBy.ascending ? 'ascending' : 'descending') : undefined;
                return (
                  <th key={key} aria-sort={direction}>
                    <Button kind="plain" onClick={() => onSort(key)}>
                      {label}
                      {direction && (
                        <Icon name={direction === 'ascending' ? 'chevronUp' : 'chevronDown'} className="sign" />
                      )}
                    </Button>
                  </th>
                );
              })}
            </tr>
          </thead>
        )}
        <tbody ref={list} onKeyDown={takeKey}>
          {folders.map(folderRow)}
          {files.map(fileRow)}
        </tbody>
      </table>
      {menu && <EntryMenu x={menu.x} y={menu.y} actions={actionsOf(menu.file)} onClose={() => setMenu(null)} />}
    </div>
  );
}
