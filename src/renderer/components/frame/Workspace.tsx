import './Workspace.css';
import { type ReactNode, Suspense } from 'react';
import { PANELS } from '../../panels';
import { hasDoc } from '../../state/document';
import { panelState, panelWidth } from '../../state/panels';
import { provided } from '../../window/feature';
import { useSlice } from '../../window/hooks';

/** The document, with the open panel beside it. */
export const Workspace = ({ children }: { children: ReactNode }) => (
  <div className="workspace">
    <OpenPanel />
    <main>{children}</main>
  </div>
);

function OpenPanel() {
  const { panels } = useSlice(provided);
  const { open } = useSlice(panelState);
  const width = useSlice(panelWidth);
  const Panel = useSlice(hasDoc) && open && panels[open];
  if (!Panel) return null;

  return (
    <aside key={open} className={`panel panel-${open}`} style={{ width }} aria-label={PANELS[open].label}>
      <Suspense>
        <Panel />
      </Suspense>
    </aside>
  );
}
