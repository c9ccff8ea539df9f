import { backstage } from '../../state/frame/frame';
import { ribbonMode, ribbonPlace, ribbonTab } from '../../state/frame/ribbon';
import { ribbonInputs } from '../../state/frame/ribbonInputs';
import { useAppWindow, useSlice } from '../../window/hooks';
import { CommandSearch } from '../ribbon/CommandSearch';
import { Ribbon } from '../ribbon/Ribbon';
import { buildRibbonTabs } from './buildRibbonTabs';

/** The ribbon of the document's window. */
export function AppRibbon() {
  const app = useAppWindow();
  const { mode } = useSlice(ribbonMode);
  const { place, at } = useSlice(ribbonPlace);
  return (
    <Ribbon
      tabs={useSlice(ribbonInputs, buildRibbonTabs)}
      active={useSlice(ribbonTab).active}
      onActivate={active => app.set(ribbonTab, { active })}
      onFile={() => app.set(backstage, { shown: { page: 'home' } })}
      collapsed={mode === 'collapsed'}
      onToggleCollapsed={() => app.set(ribbonMode, { mode: mode === 'collapsed' ? 'full' : 'collapsed' })}
      hidden={mode === 'hidden'}
      onShow={() => app.set(ribbonMode, { mode: 'full' })}
      place={place}
      onPlace={place => app.set(ribbonPlace, { place })}
      floatAt={at}
      onFloatAt={at => app.set(ribbonPlace, { at })}
      search={<CommandSearch />}
    />
  );
}
