/*
 * Lists the attachments as a grid in which one entry is in hand. Row buttons, double click,
 * context menu and keys all take their actions from `actionsOf`, so they agree on what is enabled.
 * Renaming and describing set `typing`, which puts a field into the row; removing goes through the
 * local `remove`, which moves the focus first. State refers to entries by id, while the DOM rows
 * are found by their index in `files`, so both must keep the same order.
 */
import { type KeyboardEvent, useRef, useState } from 'react';
import type { Attachment } from '../../../core/document/attachment';
import { t } from '../../i18n';
import { useAppWindow } from '../../window/hooks';
import { stepFor } from '../kit/keys/focus';
import { sizeText } from '../kit/sizeText';
import { removeAttached } from './attachmentActions';
import { EntryButtons } from './EntryButtons';
import { EntryField } from './EntryField';
import { EntryMenu } from './EntryMenu';
import { useEntryActions } from './entryActions';

/** What is being typed of an entry. */
interface Typing {
  id: string;
  what: 'name' | 'description';
}

/** One stop for Tab, and the buttons of the entry that is in hand. Two entries may have one name. */
export function AttachmentList({ files }: { files: readonly Attachment[] }) {
  const app = useAppWindow();
  const [currentId, setCurrentId] = useState<string>();
  const [typing, setTyping] = useState<Typing | null>(null);
  const [menu, setMenu] = useState<{ x: number; y: number; file: Attachment } | null>(null);
  const list = useRef<HTMLTableElement>(null);
  // An id that is no longer in the list falls back to the first entry, so that Tab still finds a
  // row. With no files it is undefined and the keys do nothing.
  const current = files.find(({ id }) => id === currentId) ?? files[0];
  // Read anew at each call, because rows come and go with the files.
  const rows = () => Array.from(list.current?.querySelectorAll('tr') ?? []);
  const actionsOf = useEntryActions({ type: ({ id }, what) => setTyping({ id, what }), remove });

  /** The next entry comes to hand, so that the keys go on there. */
  function remove(file: Attachment) {
    const at = files.indexOf(file);
    // The one after, or for the last entry the one before: of three, removing index 2 leads to
    // index 1. A lone entry has neither.
    const next = files[at + 1] ?? files[at - 1];
    setCurrentId(next?.id);
    // The focus moves before the removal starts, while the rows still match the indexes of
    // `files`.
    if (next) rows()[files.indexOf(next)]?.focus();
    void removeAttached(app, file);
  }

  function takeKey(press: KeyboardEvent) {
    const { key, ctrlKey, altKey, metaKey, shiftKey, target } = press;
    if (!current || ctrlKey || altKey || metaKey || shiftKey || press.defaultPrevented) return;
    // Keys pressed in the field or on a button of the row bubble up to the table too. Without
    // this, Delete while typing a name would remove the file.
    if (!(target as Element).matches('tr')) return;
    const { open, rename, remove } = actionsOf(current);
    const action = { Enter: open, F2: rename, Delete: remove }[key];
    const next = stepFor(key, 'vertical', rows());
    if (!action && !next) return;
    // A key whose action is disabled is still taken, and then does nothing.
    press.preventDefault();
    next?.focus();
    if (action?.enabled) void action.run();
  }

  function endTyping(file: Attachment, byKey: boolean) {
    setTyping(null);
    // When typing ended in another way than by a key, the focus is left where it is.
    if (byKey) rows()[files.indexOf(file)]?.focus();
  }

  function rowOf(file: Attachment) {
    const { id, name, description } = file;
    const typed = typing?.id === id ? typing.what : undefined;
    const actions = actionsOf(file);
    const tabIndex = file === current ? 0 : -1;
    const field = typed && <EntryField file={file} what={typed} onDone={byKey => endTyping(file, byKey)} />;
    return (
      <tr
        key={id}
        tabIndex={tabIndex}
        title={typed ? undefined : (description && t(description)) || name}
        onFocus={() => setCurrentId(id)}
        onDoubleClick={() => !typed && actions.open.enabled && actions.open.run()}
        onContextMenu={click => {
          // While typing, the field keeps its usual context menu.
          if (typed) return;
          click.preventDefault();
          setMenu({ x: click.clientX, y: click.clientY, file });
        }}
      >
        <td>
          {typed === 'name' ? field : name}
          {typed === 'description' ? field : description && <p className="hint">{t(description)}</p>}
        </td>
        <td>{sizeText(file.size)}</td>
        <td>
          <EntryButtons actions={actions} shown={['open', 'describe', 'save', 'remove']} tabIndex={tabIndex} />
        </td>
      </tr>
    );
  }

  return (
    <div className="attachment-list">
      {/* biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: its rows take keys */}
      <table ref={list} role="grid" aria-label={t('Pièces jointes')} onKeyDown={takeKey}>
        <tbody>{files.map(rowOf)}</tbody>
      </table>
      {menu && <EntryMenu x={menu.x} y={menu.y} actions={actionsOf(menu.file)} onClose={() => setMenu(null)} />}
    </div>
  );
}
