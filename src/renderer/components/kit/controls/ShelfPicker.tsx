import './ShelfPicker.css';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { t } from '../../../i18n';
import type { Named } from '../../../state/storage/shelf';
import { useAttempt } from '../dialogs/useAttempt';
import { onEnter } from '../keys/onEnter';
import { Button } from './Button';
import { Row, Select, Trouble } from './fields';

interface ShelfTexts {
  /** Of the field for a new name. */
  name: string;
  placeholder?: string;
  save: string;
  saveTitle?: string;
  remove: string;
  rename?: string;
  /** Why nothing is saved without a name. Absent where the button waits for one. */
  nameless?: string;
  /** In the list, while none is picked. */
  unpicked?: string;
  /** The same while there is none. Without it, a button stands for all of this until there is something to pick. */
  empty?: string;
}

interface ShelfPickerProps<Entry extends Named> {
  label: string;
  /** The user's own. */
  entries: readonly Entry[];
  /** Entries that come with the program, which stay as they are. Both kinds then stand under their headings. */
  ready?: { entries: readonly Entry[]; heading: string; ownHeading: string };
  texts?: ShelfTexts;
  /** The field shows the name of the one that is picked: it can be saved again. */
  keepsName?: boolean;
  onPick(entry: Entry): void;
  /**
   * Saves what the dialog shows, and answers the name if that has become another. Like the other two, it fails with a
   * sentence when that can't be kept.
   */
  onSave(name: string): unknown;
  onDelete(entry: NoInfer<Entry>): unknown;
  onRename?(entry: NoInfer<Entry>, name: string): unknown;
}

const TEMPLATE_TEXTS: ShelfTexts = {
  name: t('Nom du modèle'),
  save: t('Enregistrer le modèle'),
  remove: t('Supprimer le modèle'),
};

/** Takes up what was saved under a name, and saves what the dialog shows now. */
export function ShelfPicker<Entry extends Named>(props: ShelfPickerProps<Entry>) {
  const { label, entries, ready, texts = TEMPLATE_TEXTS, keepsName, onPick, onSave, onDelete, onRename } = props;
  const [picked, setPicked] = useState<string | null>(null);
  const [typed, setTyped] = useState('');
  const [isUnfolded, setUnfolded] = useState(false);
  const list = useRef<HTMLSelectElement>(null);
  const nameField = useRef<HTMLInputElement>(null);
  const { trouble, attempt } = useAttempt();
  const name = typed.trim();
  const all = [...(ready?.entries ?? []), ...entries];
  // Another tab may have deleted it.
  const chosen = all.findIndex(entry => entry.name === picked);
  const own = entries.find(entry => entry === all[chosen]);
  const isFolded = !all.length && !texts.empty && !isUnfolded;
  // They keep their room: nothing moves once there is something to change.
  const changing = { style: { visibility: entries.length ? undefined : ('hidden' as const) } };

  function unfold() {
    flushSync(() => setUnfolded(true));
    nameField.current?.focus();
  }
  const giveName = (change: () => unknown) =>
    attempt(async () => {
      const given = await change();
      const taken = typeof given === 'string' ? given : name;
      setPicked(taken);
      setTyped(keepsName ? taken : '');
    });

  function pick(index: number) {
    const entry = all[index];
    setPicked(entry?.name ?? null);
    if (keepsName && entry) setTyped(entry.name);
    if (entry) onPick(entry);
  }
  function save() {
    if (name) void giveName(() => onSave(name));
    else if (texts.nameless)
      void attempt(() => {
        throw new Error(texts.nameless);
      });
  }

  /** The button that was pressed can't be any more: the list gets the keyboard, and stays also when it is empty. */
  const remove = (entry: Entry) =>
    attempt(async () => {
      setUnfolded(true);
      await onDelete(entry);
      list.current?.focus();
    });

  return (
    <div className="shelf">
      <Row className="shelf-picker" inert={isFolded}>
        <Row>
          <Select
            ref={list}
            label={label}
            value={chosen}
            options={[
              { value: -1, label: (all.length ? texts.unpicked : texts.empty) ?? '—' },
              ...all.map((entry, value) => ({
                value,
                label: entry.name,
                group: ready?.[ready.entries.includes(entry) ? 'heading' : 'ownHeading'],
              })),
            ]}
            onChange={pick}
          />
          <Button {...changing} disabled={!own} onClick={() => own && remove(own)}>
            {texts.remove}
          </Button>
        </Row>
        <Row>
          <input
            ref={nameField}
            type="text"
            placeholder={texts.placeholder ?? texts.name}
            aria-label={texts.name}
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
            onKeyDown={onEnter(save)}
          />
          <Button title={texts.saveTitle} disabled={!name && !texts.nameless} onClick={save}>
            {texts.save}
          </Button>
          {onRename && (
            <Button {...changing} disabled={!own || !name} onClick={() => own && giveName(() => onRename(own, name))}>
              {texts.rename}
            </Button>
          )}
        </Row>
      </Row>
      {isFolded && <Button onClick={unfold}>{t('Enregistrer ces réglages…')}</Button>}
      <Trouble>{trouble}</Trouble>
    </div>
  );
}
