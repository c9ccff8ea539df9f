import { type KeyboardEvent, type MouseEvent, useRef, useState } from 'react';
import type { Attachment } from '../../../core/attachments/attachment';
import { canOpenAttachment } from '../../../core/attachments/canOpenAttachment';
import { t } from '../../i18n';
import { attachmentPrefs } from '../../state/attachmentPrefs';
import { documentState } from '../../state/document';
import { useAppWindow, useSlice } from '../../window/hooks';
import { IconButton } from '../kit/Button';
import { stepFor } from '../kit/focus';
import { InlineField } from '../kit/InlineField';
import { ContextMenu } from '../kit/Menu';
import {
  describeAttached,
  isPdf,
  openAttached,
  removeAttached,
  renameAttached,
  saveAttached,
} from './attachmentActions';

interface AttachmentListProps {
  files: readonly Attachment[];
  editable: boolean;
}

/** What is being typed of an entry. */
interface Typing {
  id: string;
  what: 'name' | 'description';
}

const REFUSED = t(
  'Ce type de fichier ne s’ouvre pas depuis le PDF (programme, script, ou type absent des Options du volet) : enregistrez-le d’abord',
);

const BUTTONS = [
  ['open', 'open'],
  ['describe', 'edit'],
  ['save', 'saveAs'],
  ['remove', 'delete'],
] as const;

/** One stop for Tab, and the buttons of the entry that is in hand. Two entries may have one name. */
export function AttachmentList({ files, editable }: AttachmentListProps) {
  const app = useAppWindow();
  const { types } = useSlice(attachmentPrefs);
  // Such a window writes no files.
  const isFollowing = useSlice(documentState, state => state.following);
  const [currentId, setCurrentId] = useState<string>();
  const [typing, setTyping] = useState<Typing | null>(null);
  const [menu, setMenu] = useState<{ x: number; y: number; file: Attachment } | null>(null);
  const list = useRef<HTMLTableElement>(null);
  const current = files.find(({ id }) => id === currentId) ?? files[0];
  const rows = () => Array.from(list.current?.querySelectorAll('tr') ?? []);

  const actionsOf = (file: Attachment) => {
    const opens = isPdf(file) || canOpenAttachment(file.name, types);
    const whenOpen = isPdf(file) ? t('Ouvrir dans Ostrel PDF') : t('Ouvrir dans son application');
    return {
      open: { label: opens ? whenOpen : REFUSED, enabled: opens, run: () => openAttached(app, file) },
      describe: {
        label: t('Modifier la description'),
        enabled: editable,
        run: () => setTyping({ id: file.id, what: 'description' }),
      },
      rename: { label: t('Renommer'), enabled: editable, run: () => setTyping({ id: file.id, what: 'name' }) },
      save: { label: t('Enregistrer sous…'), enabled: !isFollowing, run: () => saveAttached(app, file) },
      remove: { label: t('Retirer du document'), enabled: editable, run: () => remove(file) },
    } as const;
  };

  /** The next entry comes to hand, so that the keys go on there. */
  function remove(file: Attachment) {
    const at = files.indexOf(file);
    const next = files[at + 1] ?? files[at - 1];
    setCurrentId(next?.id);
    if (next) rows()[files.indexOf(next)]?.focus();
    void removeAttached(app, file);
  }

  function takeKey(press: KeyboardEvent) {
    const { key, ctrlKey, altKey, metaKey, shiftKey, target } = press;
    if (!current || ctrlKey || altKey || metaKey || shiftKey || press.defaultPrevented) return;
    if (!(target as Element).matches('tr')) return;
    const { open, rename, remove } = actionsOf(current);
    const action = { Enter: open, F2: rename, Delete: remove }[key];
    const next = stepFor(key, 'vertical', rows());
    if (!action && !next) return;
    press.preventDefault();
    next?.focus();
    if (action?.enabled) void action.run();
  }

  function endTyping(file: Attachment, typed: string | undefined, byKey: boolean) {
    setTyping(null);
    if (byKey) rows()[files.indexOf(file)]?.focus();
    if (typed === undefined) return;
    void (typing?.what === 'name' ? renameAttached : describeAttached)(app, file, typed);
  }

  function openMenu(click: MouseEvent, file: Attachment) {
    click.preventDefault();
    setMenu({ x: click.clientX, y: click.clientY, file });
  }

  function rowOf(file: Attachment) {
    const { id, name, description } = file;
    const typed = typing?.id === id ? typing.what : undefined;
    const actions = actionsOf(file);
    const tabIndex = file === current ? 0 : -1;
    const field = typed && (
      <InlineField
        label={typed === 'name' ? t('Nouveau nom de {name}', { name }) : t('Description de {name}', { name })}
        placeholder={typed === 'name' ? '' : t('Description (ex. Plan cadastral)')}
        text={(typed === 'name' ? name : description) ?? ''}
        onDone={(text, byKey) => endTyping(file, text, byKey)}
      />
    );
    return (
      <tr
        key={id}
        tabIndex={tabIndex}
        title={typed ? undefined : (description && t(description)) || name}
        onFocus={() => setCurrentId(id)}
        onDoubleClick={() => !typed && actions.open.enabled && actions.open.run()}
        onContextMenu={click => typed || openMenu(click, file)}
      >
        <td>
          {typed === 'name' ? field : name}
          {typed === 'description' ? field : description && <p className="hint">{t(description)}</p>}
        </td>
        <td>{sizeText(file.size)}</td>
        <td>
          {BUTTONS.map(([key, icon]) => {
            const { label, enabled, run } = actions[key];
            return (
              <IconButton
                key={key}
                icon={icon}
                label={label}
                disabled={!enabled}
                tabIndex={tabIndex}
                onClick={run}
                onDoubleClick={click => click.stopPropagation()}
              />
            );
          })}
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
      {menu && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          items={Object.entries(actionsOf(menu.file)).map(([key, { label, enabled, run }]) => ({
            label: key === 'open' ? t('Ouvrir') : label,
            disabled: !enabled,
            onClick: run,
          }))}
          onClose={() => setMenu(null)}
        />
      )}
    </div>
  );
}

function sizeText(size: number | undefined) {
  if (size === undefined) return '';
  if (size < 1024) return t('{n} o', { n: size });
  if (size < 1024 ** 2) return t('{n} Ko', { n: Math.round(size / 1024) });
  return t('{n} Mo', { n: (size / 1024 ** 2).toFixed(1) });
}
