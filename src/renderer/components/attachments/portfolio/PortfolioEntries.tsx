import { type CSSProperties, type KeyboardEvent, useRef, useState } from 'react';
import type { Attachment } from '../../../../core/attachments/attachment';
import { type PortfolioField, STANDARD_FIELDS, standardLabel } from '../../../../core/attachments/portfolio';
import { t } from '../../../i18n';
import { Icon } from '../../../icons/Icon';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button, IconButton } from '../../kit/Button';
import { classes } from '../../kit/classes';
import { stepFor } from '../../kit/focus';
import { EntryButtons } from '../EntryButtons';
import { EntryMenu } from '../EntryMenu';
import { useEntryActions } from '../entryActions';
import { attachmentsEditable } from '../mayAttach';
import { CellField } from './CellField';
import { cellText } from './cellText';
import { removeFiles, removePortfolioFolder } from './portfolioActions';
import { TileImage } from './TileImage';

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

const standardField = (kind: 'name' | 'description'): PortfolioField => ({
  key: STANDARD_FIELDS[kind].key,
  kind,
  label: standardLabel(kind),
  shown: true,
});
const NAME = standardField('name');

/** In pixels. */
const WIDTHS: Partial<Record<PortfolioField['kind'], number>> = {
  name: 130,
  description: 130,
  folder: 110,
  text: 110,
};
const widthOf = ({ kind }: PortfolioField) => WIDTHS[kind] ?? 76;

/** One stop for Tab. The folders come first. */
export function PortfolioEntries(props: PortfolioEntriesProps) {
  const { isTiled, folders, files, fields, sortedBy, onSort, ticked, onTick, onEnter, previewed, onPreview } = props;
  const app = useAppWindow();
  const editable = useSlice(attachmentsEditable);
  const [currentKey, setCurrentKey] = useState<string>();
  const [typing, setTyping] = useState<{ id: string; field: PortfolioField } | null>(null);
  const [menu, setMenu] = useState<{ x: number; y: number; file: Attachment } | null>(null);
  const list = useRef<HTMLTableSectionElement>(null);

  const keys = [...folders.map(({ path }) => path), ...files.map(({ id }) => id)];
  const current = keys.includes(currentKey ?? '') ? currentKey : keys[0];
  const shown = fields.filter(({ shown }) => shown);
  const columns = isTiled || shown.length === 0 ? [NAME] : shown;
  const nameColumn = columns.find(({ kind }) => kind === 'name') ?? columns[0];

  const rows = () => Array.from(list.current?.rows ?? []);
  const focusRow = (key: string | undefined) => rows()[keys.indexOf(key ?? '')]?.focus();
  const actionsOf = useEntryActions({
    type: ({ id }, what) => setTyping({ id, field: standardField(what) }),
    remove: file => {
      focusRow(neighbourOf(file.id));
      void removeFiles(app, [file]);
    },
  });

  function neighbourOf(key: string) {
    const at = keys.indexOf(key);
    return keys[at + 1] ?? keys[at - 1];
  }

  function tick(id: string) {
    const now = new Set(ticked);
    if (!now.delete(id)) now.add(id);
    onTick(now);
  }

  function takeKey(press: KeyboardEvent) {
    const { key, ctrlKey, altKey, metaKey, shiftKey, target } = press;
    if (ctrlKey || altKey || metaKey || shiftKey || press.defaultPrevented) return;
    if (!(target as Element).matches('tr')) return;
    const folder = folders.find(({ path }) => path === current);
    const file = files.find(({ id }) => id === current);
    const actions = file && actionsOf(file);
    const action =
      (actions && { Enter: actions.open, F2: actions.rename, Delete: actions.remove }[key]) ??
      (file && key === ' ' ? { enabled: true, run: () => tick(file.id) } : undefined) ??
      (folder && key === 'Enter' ? { enabled: true, run: () => onEnter(folder.path) } : undefined) ??
      (folder && key === 'Delete'
        ? { enabled: editable, run: () => removePortfolioFolder(app, folder.path) }
        : undefined);
    const next = stepFor(key, 'vertical', rows()) ?? (isTiled ? stepFor(key, 'horizontal', rows()) : undefined);
    if (!action && !next) return;
    press.preventDefault();
    next?.focus();
    if (action?.enabled) void action.run();
  }

  function cellOf(file: Attachment, field: PortfolioField) {
    const isTyped =
      typing?.id === file.id && (columns.find(({ key }) => key === typing.field.key) ?? nameColumn) === field;
    if (isTyped)
      return (
        <CellField
          file={file}
          field={typing.field}
          onDone={byKey => {
            setTyping(null);
            if (byKey) focusRow(file.id);
          }}
        />
      );
    const text = cellText(file, field);
    if (!editable || !['description', 'text', 'date', 'number'].includes(field.kind)) return text;
    return (
      <button
        type="button"
        className="plain cell"
        title={t('Cliquer pour modifier')}
        aria-label={`${field.label} : ${text}`}
        tabIndex={file.id === current ? 0 : -1}
        onClick={() => setTyping({ id: file.id, field })}
      >
        {text}
      </button>
    );
  }

  const folderRow = ({ name, path, count }: Folder) => {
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
    const { id, name, description } = file;
    const tabIndex = id === current ? 0 : -1;
    const actions = actionsOf(file);
    const isTyped = typing?.id === id;
    return (
      <tr
        key={id}
        tabIndex={tabIndex}
        title={isTyped ? undefined : (description && t(description)) || name}
        aria-current={id === previewed || undefined}
        onFocus={({ target, currentTarget }) => {
          setCurrentKey(id);
          // The preview follows the arrow keys.
          if (previewed && target === currentTarget) onPreview(id);
        }}
        onClick={({ target }) => (target as Element).closest('button, input') || onPreview(id)}
        onDoubleClick={() => !isTyped && actions.open.enabled && actions.open.run()}
        onContextMenu={click => {
          if (isTyped) return;
          click.preventDefault();
          setMenu({ x: click.clientX, y: click.clientY, file });
        }}
      >
        <td className="tick">
          <input
            type="checkbox"
            aria-label={t('Sélectionner {name}', { name })}
            tabIndex={tabIndex}
            checked={ticked.has(id)}
            onChange={() => tick(id)}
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
            {cellOf(file, field)}
          </td>
        ))}
        <td className="entry-buttons">
          <EntryButtons
            actions={actions}
            shown={['open', 'describe', 'rename', 'save', 'remove']}
            tabIndex={tabIndex}
          />
        </td>
      </tr>
    );
  };

  const template = columns.map(field => `minmax(${widthOf(field)}px, ${widthOf(field)}fr)`).join(' ');
  const leastWidth = columns.reduce((sum, field) => sum + widthOf(field) + 8, 24);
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
                const direction = sortedBy?.key === key ? (sortedBy.ascending ? 'ascending' : 'descending') : undefined;
                return (
                  <th key={key} aria-sort={direction}>
                    <Button kind="plain" onClick={() => onSort(key)}>
                      {label}
                      {direction && (direction === 'ascending' ? ' ▲' : ' ▼')}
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
