import { editorUi, selectedBox } from '../../../state/advancedEditor/editorUi';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Ribbon } from '../../ribbon/Ribbon';
import { finish } from '../closeEditor';
import { BOX_TABS, TABS } from './tabs';

export function EditorRibbon() {
  const app = useAppWindow();
  const chosen = useSlice(editorUi, ({ tab }) => tab);
  const kind = useSlice(selectedBox, box => box?.kind);
  const tabs = kind ? [...TABS, BOX_TABS[kind]] : TABS;
  // The choice stands while its tab is away: it is shown again with the next box.
  const wasOfBox = chosen === 'table' || chosen === 'box';
  const shown = tabs.some(({ id }) => id === chosen) ? chosen : wasOfBox ? 'insert' : 'advanced';
  return (
    <Ribbon tabs={tabs} active={shown} onActivate={tab => app.set(editorUi, { tab })} onFile={() => finish(app)} />
  );
}
