import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../test/draw';
import { playWindow, showPages } from '../../test/playWindow';
import type { PageRef } from '../core/document/pageRef';
import { AREA_ACTIONS } from './areaActions';
import { COMMAND_IDS } from './commands';
import { DialogHost } from './components/frame/DialogHost';
import { Workspace } from './components/frame/Workspace';
import { CommandButton } from './components/kit/controls/CommandButton';
import { Dialog } from './components/kit/dialogs/Dialog';
import { PageLayers } from './components/kit/pageLayers/PageLayers';
import { reviewParts } from './components/sharedReview/begin';
import { DIALOGS } from './dialogs';
import { DROP_CHOICES } from './dropChoices';
import { FEATURES } from './features';
import { PAGE_LAYERS } from './layers';
import { isRailTool, RAIL_ITEMS, type RailId } from './panels';
import type { DocumentSource } from './pdf/opening/source';
import { documentState } from './state/document/document';
import { editUi } from './state/editUi';
import { togglePanel } from './state/frame/panels';
import { setStatus } from './state/frame/status';
import { chooseTool } from './state/tools';
import { viewPosition } from './state/viewer/viewer';
import { type Feature, gatherFeatures } from './window/feature';
import { useAppWindow, useSlice } from './window/hooks';
import { defineSlice } from './window/slices';

test('two features that claim one place stop the start', () => {
  const feature: Feature = { dialogs: { print: () => null } };
  expect(() => playWindow([feature, feature])).toThrow('two features provide "print" among the dialogs');
});

test('a feature provides each place of the tables', () => {
  const { commands, dialogs, layers, panels, areaActions, dropChoices } = gatherFeatures([...FEATURES, reviewParts]);
  const places = [
    [COMMAND_IDS, commands],
    [DIALOGS, dialogs],
    [PAGE_LAYERS, layers],
    [Object.keys(RAIL_ITEMS).filter(id => !isRailTool(id as RailId)), panels],
    [Object.keys(AREA_ACTIONS), areaActions],
    [Object.keys(DROP_CHOICES), dropChoices],
  ] as const;
  expect(places.flatMap(([ids, provided]) => ids.filter(id => !Object.hasOwn(provided, id)))).toEqual([]);
});

test('no dialog is loaded before it is opened: each has a host that is there, and not `lazy` itself', () => {
  const { dialogs } = gatherFeatures(FEATURES);
  expect(Object.entries(dialogs).filter(([, Host]) => typeof Host !== 'function')).toEqual([]);
});

const open = defineSlice({ print: false, password: false });

function Host({ id }: { id: 'print' | 'password' }) {
  const app = useAppWindow();
  if (!useSlice(open, open => open[id])) return null;
  return (
    <Dialog title={id} onClose={() => app.set(open, { [id]: false })}>
      <input autoFocus name={id} />
    </Dialog>
  );
}

test('dialogs lie in the order of their table, and the one on top keeps the keyboard', () => {
  const { app } = playWindow([
    { dialogs: { password: () => <Host id="password" /> } },
    { dialogs: { print: () => <Host id="print" /> } },
  ]);
  const host = draw(app, <DialogHost />);
  const titles = () => [...host.querySelectorAll('h2')].map(title => title.textContent);

  flushSync(() => app.set(open, { password: true }));
  flushSync(() => app.set(open, { print: true }));
  expect([titles(), document.activeElement?.getAttribute('name')]).toEqual([['print', 'password'], 'password']);

  flushSync(() => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
  expect([titles(), document.activeElement?.getAttribute('role')]).toEqual([['print'], 'dialog']);
});

test('a button follows its command, which opens a panel', async () => {
  const { app } = playWindow([
    { commands: { toggleComments: app => togglePanel(app, 'comments') }, panels: { comments: () => 'la liste' } },
  ]);
  const host = draw(
    app,
    <Workspace>
      <CommandButton command="toggleComments" />
    </Workspace>,
  );
  const [comments] = host.querySelectorAll<HTMLElement>('main button');
  expect(comments?.getAttribute('aria-disabled')).toBe('true');

  flushSync(() => showPages(app, 1));
  flushSync(() => comments?.click());
  const panel = host.querySelector('aside');
  expect(panel?.style.width).toBe('300px');
  await vi.waitFor(() => expect(panel?.textContent).toBe('la liste'));
});

test('layers lie in the order of their table, and are drawn again only for what they read', () => {
  const Content = vi.fn(() => useSlice(editUi).tool);
  const { app } = playWindow([{ layers: { cropVeil: () => ' veil', content: Content, link: () => 'link ' } }]);
  const page = showPages(app, 2)[0] as PageRef;
  const host = draw(
    app,
    <PageLayers page={page} source={app.get(documentState).sources[0] as DocumentSource} scale={1} />,
  );

  flushSync(() => app.set(viewPosition, { current: 1 }));
  flushSync(() => setStatus(app, 'Page 2'));
  flushSync(() => chooseTool(app, 'addText'));
  expect([host.textContent, Content.mock.calls.length]).toEqual(['link addText veil', 2]);
});
