import './Tabs.css';
import type { KeyboardEvent, ReactNode, Ref } from 'react';
import { stepFor } from '../keys/focus';

interface TabListProps<Id> {
  /** For screen readers, where no dialog's title names them. */
  label?: string;
  current: Id;
  tabs: readonly (readonly [id: Id, label: string])[];
  onChange(id: NoInfer<Id>): void;
  /** The row, for who scrolls it. */
  row?: Ref<HTMLDivElement>;
}

/** The tabs of a dialog: one stop for Tab, then the arrow keys. */
export function TabList<Id extends string>({ label, current, tabs, onChange, row }: TabListProps<Id>) {
  function takeKey(press: KeyboardEvent<HTMLElement>) {
    const buttons = [...press.currentTarget.querySelectorAll('button')];
    const next = stepFor(press.key, 'horizontal', buttons);
    if (!next) return;
    press.preventDefault();
    next.focus();
    next.click();
  }

  return (
    <div ref={row} className="tab-list" role="tablist" aria-label={label} onKeyDown={takeKey}>
      {tabs.map(([id, label]) => (
        <button
          key={id}
          type="button"
          role="tab"
          className="plain"
          aria-selected={id === current}
          tabIndex={id === current ? 0 : -1}
          onClick={() => onChange(id)}
        >
          {label}
        </button>
      ))}
    </div>
  );
}

interface TabPanelsProps<Id> {
  current: Id;
  pages: readonly (readonly [id: Id, content: ReactNode])[];
}

/** All pages lie in one place, so that a dialog keeps its size when another is shown. */
export function TabPanels<Id extends string>({ current, pages }: TabPanelsProps<Id>) {
  return (
    <div className="tab-panels">
      {pages.map(([id, content]) => (
        <div key={id} role="tabpanel" inert={id !== current}>
          {content}
        </div>
      ))}
    </div>
  );
}
