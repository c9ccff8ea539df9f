import './TabStrip.css';
import { type DragEvent, useEffect, useRef, useState } from 'react';
import type { TabDrop, TabsState } from '../../../bridge/tabs';
import { t } from '../../i18n';
import { useAppWindow } from '../../window/hooks';
import { IconButton } from '../kit/Button';

/** The type under which a dragged tab crosses from window to window. */
const TAB_TYPE = 'application/x-ostrel-tab';

/** The tabs of this window, in the title bar. They can be dragged to another place, another window or the desktop. */
export function TabStrip() {
  const { platform } = useAppWindow();
  const [tabs, setTabs] = useState<TabsState['tabs']>([]);
  const grip = useRef<TabDrop>({ offsetX: 0, offsetY: 0 });

  useEffect(() => {
    const off = platform.tabs.onChange(state => setTabs(state.tabs));
    platform.tabs.list().then(
      state => setTabs(state.tabs),
      () => undefined, // the next change brings the list
    );
    return off;
  }, [platform]);

  const drag = (event: DragEvent, id: number) => {
    grip.current = { offsetX: event.clientX, offsetY: event.clientY };
    event.dataTransfer.setData(TAB_TYPE, String(id));
    event.dataTransfer.effectAllowed = 'move';
  };
  const letGo = (event: DragEvent, id: number) => {
    if (event.dataTransfer.dropEffect === 'none') platform.tabs.detach(id, grip.current);
  };
  const drop = (event: DragEvent) => {
    const id = event.dataTransfer.getData(TAB_TYPE);
    if (!id) return;
    event.preventDefault();
    const under = (event.target as Element).closest<HTMLElement>('[data-index]');
    platform.tabs.attach(Number(id), under ? Number(under.dataset.index) : tabs.length);
  };
  const accept = (event: DragEvent) => {
    if (event.dataTransfer.types.includes(TAB_TYPE)) event.preventDefault();
  };

  return (
    <header className="title-band">
      <div role="tablist" tabIndex={-1} onDragOver={accept} onDrop={drop}>
        {tabs.map((tab, index) => (
          <span key={tab.id} className="tab" data-active={tab.active} data-index={index}>
            <button
              type="button"
              className="plain"
              role="tab"
              aria-selected={tab.active}
              draggable
              onDragStart={event => drag(event, tab.id)}
              onDragEnd={event => letGo(event, tab.id)}
              onClick={() => platform.tabs.activate(tab.id)}
            >
              <span>
                {tab.dirty && '• '}
                {tab.title}
              </span>
            </button>
            <IconButton icon="dismiss" label={t("Fermer l'onglet")} onClick={() => platform.tabs.close(tab.id)} />
          </span>
        ))}
      </div>
    </header>
  );
}
