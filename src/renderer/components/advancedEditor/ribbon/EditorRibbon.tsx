import { editorUi } from '../../../state/advancedEditor/editorUi';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Ribbon } from '../../ribbon/Ribbon';
import { finish } from '../closeEditor';
import { TABS } from './tabs';

export function EditorRibbon() {
  const app = useAppWindow();
  const active = useSlice(editorUi, ({ tab }) => tab);
  return (
    <Ribbon tabs={TABS} active={active} onActivate={tab => app.set(editorUi, { tab })} onFile={() => finish(app)} />
  );
}
