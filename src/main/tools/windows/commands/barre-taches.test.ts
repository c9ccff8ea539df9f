import koffi from 'koffi';
import { expect, vi } from 'vitest';
import { testWith } from '../../../../../test/testWith';
import type { Call } from '../command';

type Value = unknown;
/** Functions of an object of COM, by their place in its table, with the types of what they get. */
type Functions = Record<number, [types: string[], call: (...values: Value[]) => void]>;

/** An object as Windows makes them. What its functions throw is a failure. */
function comObject(functions: Functions): Value {
  const size = koffi.sizeof('void *');
  const table = koffi.alloc('void *', 32);
  for (const [place, [types, call]] of Object.entries(functions)) {
    const type = koffi.pointer(koffi.proto('__stdcall', 'int32', ['void *', ...types]));
    const entry = koffi.register((_self: Value, ...values: Value[]) => {
      try {
        call(...values);
        return 0;
      } catch {
        return REFUSED;
      }
    }, type);
    koffi.encode(table, Number(place) * size, 'void *', entry);
  }
  const object = koffi.alloc('void *', 1);
  koffi.encode(object, 'void *', table);
  return object;
}

const REFUSED = 0x80070057 | 0;
const VALUE = koffi.struct({ kind: 'uint16', text: 'str16', more: 'void *' });
const A_TEXT = 31;
const nameOf = (key: Value) => `${koffi.decode(key, 'uint32').toString(16)} ${koffi.decode(key, 16, 'uint32')}`;

/** What the taskbar shows, which behaves here as its documentation says: Wine has none. */
const taskbar = vi.hoisted(() => ({ appId: '', tasks: [] as object[], said: [] as unknown[] }));

vi.mock(import('../calls/com'), async original => {
  const links = new Map<Value, Record<string, Value>>();
  let appId: Value;
  const collected: object[] = [];
  let begun: object[] | undefined;

  function link() {
    const task: Record<string, Value> = {};
    const set =
      (...names: string[]) =>
      (...values: Value[]) => {
        for (const [at, name] of names.entries()) task[name] = values[at];
      };
    const unsaved: Record<string, Value> = {};
    const properties = comObject({
      6: [
        ['void *', 'void *'],
        (key, value) => {
          const { kind, text } = koffi.decode(value, VALUE);
          unsaved[nameOf(key)] = kind === A_TEXT && text;
        },
      ],
      7: [[], () => set('title')(unsaved['f29f85e0 2'])],
    });
    const made = comObject({
      0: [['void *', 'void *'], (_as, found) => koffi.encode(found, 'void *', properties)],
      7: [['str16'], set('description')],
      11: [['str16'], set('arguments')],
      17: [['str16', 'int32'], set('icon', 'iconIndex')],
      20: [['str16'], set('path')],
    });
    links.set(made, task);
    return made;
  }

  const collection = () =>
    comObject({
      5: [
        ['void *'],
        made => {
          collected.push(links.get(made) ?? {});
        },
      ],
    });

  const list = () =>
    comObject({
      3: [
        ['str16'],
        id => {
          appId = id;
        },
      ],
      4: [
        ['void *', 'void *', 'void *'],
        () => {
          begun = [];
        },
      ],
      7: [
        ['void *'],
        () => {
          if (!begun || collected.some(task => !('title' in task))) throw new Error();
          begun = collected;
        },
      ],
      8: [[], () => void Object.assign(taskbar, { appId, tasks: begun })],
    });

  const kinds = new Map([
    [0x77f10cf0, list],
    [0x2d3468c1, collection],
    [0x00021401, link],
  ]);
  return { ...(await original()), createObject: kind => kinds.get(kind.readUInt32LE())?.() };
});

vi.mock(import('../calls/library'), async original => {
  const { library } = await original();
  const properties = comObject({
    2: [[], () => {}],
    5: [
      ['void *', 'void *'],
      (key, found) => {
        const text = nameOf(key) === '9f4c2855 5' ? 'Ostrel.PDF' : null;
        koffi.encode(found, VALUE, { kind: text ? A_TEXT : 0, text, more: null });
      },
    ],
    6: [['void *', 'void *'], (key, value) => void taskbar.said.push([nameOf(key), koffi.decode(value, VALUE).text])],
    7: [[], () => void taskbar.said.push('kept')],
  });
  function propertiesOf(window: bigint | number, _as: Buffer, found: Value[]) {
    found[0] = properties;
    return Number(window) === 4242 ? 0 : REFUSED;
  }
  const shell32 = { func: () => propertiesOf } as unknown as ReturnType<typeof library>;
  return { library: name => (name === 'shell32.dll' ? shell32 : library(name)) };
});

testWith.windows('the taskbar gets the tasks of the program whose window it is', async () => {
  const { default: run } = await import('./barre-taches');
  const tasks = [
    { title: 'Numériser…', description: 'Créer un PDF', arguments: ['C:\\Mes outils\\', 'a"b', '--commande=scan'] },
    { title: 'Ouvrir un PDF…', description: '', arguments: ['--commande=open'] },
  ];
  const exe = 'C:\\Programmes\\Ostrel PDF.exe';
  const options: Record<string, string> = { '--exe': exe, '--fenetre': '4242' };
  const call: Partial<Call> = { option: name => options[name] ?? '', input: async () => JSON.stringify(tasks) };
  expect(await run(call as Call)).toEqual({});
  const of = { path: exe, icon: exe, iconIndex: 0 };
  expect(taskbar).toMatchObject({
    appId: 'Ostrel.PDF',
    tasks: [
      {
        ...of,
        title: 'Numériser…',
        description: 'Créer un PDF',
        arguments: '"C:\\Mes outils\\\\" "a\\"b" --commande=scan',
      },
      { ...of, title: 'Ouvrir un PDF…', description: '', arguments: '--commande=open' },
    ],
  });
});

testWith.windows('a window of the browser starts the program once it is pinned to the taskbar', async () => {
  const { showAsProgram } = await import('../../../shell/chromium/desktop/taskbarButton');
  const exe = 'C:\\Mes logiciels\\Ostrel PDF.exe';
  showAsProgram(4242, exe);
  expect(taskbar.said).toEqual([
    ['9f4c2855 2', `"${exe}"`],
    ['9f4c2855 4', 'Ostrel PDF'],
    ['9f4c2855 3', `${exe},0`],
    ['9f4c2855 5', 'OstrelPDF'],
    'kept',
  ]);
});
