import './ShelfPicker.css';
import { useState } from 'react';
import type { NamedTemplate } from '../../../core/decorations/namedTemplate';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { Button } from './Button';
import { Row, Select, Trouble } from './fields';
import { onEnter } from './onEnter';

interface ShelfPickerProps<Value> {
  label: string;
  list: readonly NamedTemplate<Value>[];
  /** What is saved under the name that the user types. */
  current: Value;
  onPick(value: Value): void;
  /** Both fail with a sentence when the list can't be kept. */
  onSave(name: string, value: Value): void;
  onDelete(name: string): void;
}

/** Takes up settings that were saved under a name, and saves the present ones. The rest comes from `useTemplates`. */
export function ShelfPicker<Value>(props: ShelfPickerProps<Value>) {
  const { label, list, current, onPick, onSave, onDelete } = props;
  const [picked, setPicked] = useState<string | null>(null);
  const [typed, setTyped] = useState('');
  const [trouble, setTrouble] = useState('');
  // Another tab may have deleted it.
  const chosen = list.find(({ name }) => name === picked)?.name ?? null;
  const newName = typed.trim();

  function attempt(change: () => void) {
    try {
      change();
      setTrouble('');
    } catch (error) {
      setTrouble(describeLoadError(error));
    }
  }

  function pick(name: string | null) {
    setPicked(name);
    const template = list.find(entry => entry.name === name);
    if (template) onPick(template.value);
  }

  const save = () =>
    attempt(() => {
      if (!newName) return;
      onSave(newName, current);
      setPicked(newName);
      setTyped('');
    });

  return (
    <>
      <Row className="shelf-picker">
        <Select
          label={label}
          value={chosen}
          options={[{ value: null, label: '—' }, ...list.map(({ name }) => ({ value: name, label: name }))]}
          onChange={pick}
        />
        <Button disabled={chosen === null} onClick={() => chosen !== null && attempt(() => onDelete(chosen))}>
          {t('Supprimer le modèle')}
        </Button>
        <input
          type="text"
          placeholder={t('Nom du modèle')}
          aria-label={t('Nom du modèle')}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
          onKeyDown={onEnter(save)}
        />
        <Button disabled={!newName} onClick={save}>
          {t('Enregistrer le modèle')}
        </Button>
      </Row>
      <Trouble>{trouble}</Trouble>
    </>
  );
}
