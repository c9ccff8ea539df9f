import './CommandSearch.css';
import { type KeyboardEvent, useId, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { COMMANDS, type CommandId } from '../../commands';
import { keyLabel, t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { forbiddenBy } from '../../window/dispatch';
import { useAppWindow, useCommand } from '../../window/hooks';
import { fitMenu } from '../kit/menus/menuPlacement';
import type { searchCommands } from './searchCommands';

/** Finds a command by the words of its label and its description, and runs it. */
export function CommandSearch() {
  const app = useAppWindow();
  const name = useId();
  const [field, list] = [useRef<HTMLInputElement>(null), useRef<HTMLDivElement>(null)];
  const [text, setText] = useState('');
  const [focused, setFocused] = useState(false);
  const [active, setActive] = useState(0);
  const [search, setSearch] = useState<typeof searchCommands>();
  const results = useMemo(() => search?.(text) ?? [], [search, text]);
  const open = focused && !!search && text.trim() !== '';

  // biome-ignore lint/correctness/useExhaustiveDependencies: other results give the list another height
  useLayoutEffect(() => {
    if (list.current && field.current) fitMenu(list.current, field.current, { toRight: true });
  }, [open, results]);

  function leave() {
    setText('');
    field.current?.blur();
  }
  function run(id: CommandId | undefined) {
    if (!id || !app.enabled(id)) return;
    leave();
    app.command(id);
  }
  function takeKey(press: KeyboardEvent) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[press.key];
    if (press.nativeEvent.isComposing) return;
    if (step) {
      const next = (active + step + results.length) % results.length || 0;
      setActive(next);
      list.current?.children[next]?.scrollIntoView({ block: 'nearest' });
    } else if (press.key === 'Enter') run(results[active]);
    else if (press.key === 'Escape') leave();
    else return;
    press.preventDefault();
  }

  return (
    <div className="ribbon-search">
      <Icon name="find" />
      <input
        ref={field}
        role="combobox"
        autoComplete="off"
        placeholder={t('Rechercher une commande')}
        aria-label={t('Rechercher une commande')}
        title={t('Rechercher une commande')}
        aria-expanded={open}
        aria-controls={name}
        aria-activedescendant={open && results[active] ? name + results[active] : undefined}
        value={text}
        onChange={event => {
          setText(event.target.value);
          setActive(0);
        }}
        onFocus={() => {
          setFocused(true);
          void import('./searchCommands').then(module => setSearch(() => module.searchCommands));
        }}
        onBlur={() => setFocused(false)}
        onKeyDown={takeKey}
      />
      {open && (
        // The field keeps the focus, so the list is still there when a click lands.
        <div ref={list} id={name} role="listbox" className="doc-tab-menu" onMouseDown={press => press.preventDefault()}>
          {results.map((id, index) => (
            <Result
              key={id}
              id={id}
              name={name + id}
              active={index === active}
              onPoint={() => setActive(index)}
              onRun={() => run(id)}
            />
          ))}
          {results.length === 0 && <p role="status">{t('Aucune commande ne correspond.')}</p>}
        </div>
      )}
    </div>
  );
}

interface ResultProps {
  id: CommandId;
  name: string;
  active: boolean;
  onPoint(): void;
  onRun(): void;
}

function Result({ id, name, active, onPoint, onRun }: ResultProps) {
  const { label, keys: [shortcut] = [], description } = COMMANDS[id];
  const { enabled } = useCommand(id);
  const app = useAppWindow();
  const whyNot =
    forbiddenBy(app, id) ?? t('Indisponible pour le moment (ouvrez un document ou sélectionnez des pages)');
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the field has the keys
    <div
      id={name}
      role="option"
      aria-selected={active}
      aria-disabled={!enabled}
      title={enabled ? description : whyNot}
      onPointerMove={onPoint}
      onClick={onRun}
    >
      <Icon name={id} />
      <span>{label}</span>
      {shortcut && <kbd className="hint">{keyLabel(shortcut)}</kbd>}
      {description && <p className="hint">{description}</p>}
    </div>
  );
}
