import type { BusInterfaces } from '../../busObjects';
import type { IconMenu } from '../iconMenu';

export const MENU = 'com.canonical.dbusmenu';
/** The menu itself, in which the entries are. */
export const ROOT = 0;
const ENTRY = '(ia{sv}av)';
type Properties = [name: string, value: [type: string, value: unknown]][];

/** A menu as panels read it. `revision` tells how often it has changed. */
export function panelMenu(menu: IconMenu, revision: () => number): BusInterfaces {
  const rootProperties: Properties = [['children-display', ['s', 'submenu']]];
  const entries = () =>
    menu.entries().map(({ id, label, enabled }): [id: number, Properties] => [
      id,
      label
        ? [
            // A single underscore marks the key of the next letter.
            ['label', ['s', label.replaceAll('_', '__')]],
            ['enabled', ['b', enabled]],
          ]
        : [['type', ['s', 'separator']]],
    ]);
  const all = () => [[ROOT, rootProperties] as const, ...entries()];
  const propertiesOf = (wanted: number) => all().find(([id]) => id === wanted)?.[1] ?? [];

  const take = (id: number, event: string) => {
    // Run later: what fails there is no failure of this call.
    if (event === 'clicked') setImmediate(() => menu.run(id));
    return [];
  };
  return {
    [MENU]: {
      properties: {
        Version: ['u', () => 3],
        TextDirection: ['s', () => 'ltr'],
        Status: ['s', () => 'normal'],
        IconThemePath: ['as', () => []],
      },
      methods: {
        GetLayout: [
          'iias',
          `u${ENTRY}`,
          (parent: number, depth: number) => {
            const children = parent === ROOT && depth !== 0 ? entries() : [];
            const inside = children.map(([id, properties]) => [ENTRY, [id, properties, []]]);
            return [revision(), [parent, propertiesOf(parent), inside]];
          },
        ],
        GetGroupProperties: [
          'aias',
          'a(ia{sv})',
          (ids: number[]) => [all().filter(([id]) => !ids.length || ids.includes(id))],
        ],
        GetProperty: [
          'is',
          'v',
          (id: number, wanted: string) => [propertiesOf(id).find(([name]) => name === wanted)?.[1]],
        ],
        Event: ['isvu', '', take],
        EventGroup: [
          'a(isvu)',
          'ai',
          (events: [number, string][]) => {
            for (const [id, event] of events) take(id, event);
            return [[]];
          },
        ],
        AboutToShow: ['i', 'b', () => [false]],
        AboutToShowGroup: ['ai', 'aiai', () => [[], []]],
      },
      signals: { LayoutUpdated: 'ui', ItemsPropertiesUpdated: 'a(ia{sv})a(ias)' },
    },
  };
}
