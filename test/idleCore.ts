import type { Desktop } from '../src/bridge/contract';

/** For a page outside the program: a core that has nothing to say, but for the members given. */
export function playIdleCore(members: Partial<Desktop> = {}) {
  const core: Partial<Desktop> = {
    initialDocuments: async () => [],
    screenReaderActive: async () => false,
    takeStartupCommand: async () => null,
    userName: async () => '',
    tabsList: () => new Promise(() => {}),
    recentsChange: async () => [],
    recentsGet: async () => ({ list: [], stored: true }),
    recoveryList: async () => [],
    missingFiles: async paths => paths.map(() => false),
    windowShown: async () => {},
    listFonts: async () => [],
    ocrLanguagesList: async () => [],
    ...members,
  };
  const silent = () => () => {};
  Object.defineProperty(window, 'desktop', {
    value: new Proxy(core, { get: (_, member) => Reflect.get(core, member) ?? silent }),
  });
}
