import { typesOf } from './busValues';
import type { BusAnswer, BusCall } from './sessionBus';

/** What others can read, ask and hear of an object, by name; values and their types as in `busValues.ts`. */
export interface BusInterface {
  properties?: Readonly<Record<string, readonly [type: string, read: () => unknown]>>;
  methods?: Readonly<Record<string, BusMethod>>;
  signals?: Readonly<Record<string, string>>;
}
// biome-ignore lint/suspicious/noExplicitAny: the signature before it says what comes
type BusMethod = readonly [takes: string, gives: string, run: (...values: any[]) => readonly unknown[]];
/** By their names. */
export type BusInterfaces = Readonly<Record<string, BusInterface>>;

const STANDARD = 'org.freedesktop.DBus';

/** Answers calls for the objects at these paths. Throws on any that is unknown or badly formed. */
export function answerFor(objects: Readonly<Record<string, BusInterfaces>>) {
  return ({ path, name, signature, values }: BusCall): BusAnswer => {
    const own = known(objects[path]);
    const all: BusInterfaces = { ...own, ...standardInterfaces(own) };
    const dot = name.lastIndexOf('.');
    const [takes, gives, run] = known(all[name.slice(0, dot)]?.methods?.[name.slice(dot + 1)]);
    if (takes !== signature) throw new TypeError(`${name} takes « ${takes} »`);
    return [gives, run(...values)];
  };
}

function known<T>(member: T | undefined): T {
  if (!member) throw new Error('Nobody offers this.');
  return member;
}

/** The interfaces that every object has. */
function standardInterfaces(own: BusInterfaces): BusInterfaces {
  const valuesOf = (name: string) =>
    Object.entries(own[name]?.properties ?? {}).map(([property, [type, read]]) => [property, [type, read()]] as const);
  return {
    [`${STANDARD}.Properties`]: {
      methods: {
        Get: [
          'ss',
          'v',
          (name, wanted) => {
            const [type, read] = known(own[name]?.properties?.[wanted]);
            return [[type, read()]];
          },
        ],
        GetAll: ['s', 'a{sv}', name => [valuesOf(name)]],
      },
    },
    [`${STANDARD}.Introspectable`]: { methods: { Introspect: ['', 's', () => [describe(own)]] } },
    [`${STANDARD}.Peer`]: { methods: { Ping: ['', '', () => []] } },
  };
}

/** In the XML by which some desktops find out how to call. */
function describe(own: BusInterfaces) {
  const args = (signature: string, more = '') => typesOf(signature).map(type => `<arg type="${type}"${more}/>`);
  const lines = Object.entries(own).flatMap(([name, { properties = {}, methods = {}, signals = {} }]) => [
    `<interface name="${name}">`,
    ...Object.entries(properties).map(([name, [type]]) => `<property name="${name}" type="${type}" access="read"/>`),
    ...Object.entries(methods).flatMap(([name, [takes, gives]]) => [
      `<method name="${name}">`,
      ...args(takes, ' direction="in"'),
      ...args(gives, ' direction="out"'),
      '</method>',
    ]),
    ...Object.entries(signals).flatMap(([name, tells]) => [`<signal name="${name}">`, ...args(tells), '</signal>']),
    '</interface>',
  ]);
  return ['<node>', ...lines, '</node>'].join('\n');
}
