// Every control of the kit in every state, in a real window without a core: `npm run kit`.
import '../../src/renderer/look/look.css';
import './kitPage.css';
import { createRoot } from 'react-dom/client';
import { COMMANDS, type CommandId } from '../../src/renderer/commands';
import { CommandButton } from '../../src/renderer/components/kit/controls/CommandButton';
import { Select } from '../../src/renderer/components/kit/controls/fields';
import { StatusBar } from '../../src/renderer/components/statusBar/StatusBar';
import { FEATURES } from '../../src/renderer/features';
import { LANGUAGES, lang, setLanguage } from '../../src/renderer/i18n';
import { createDesktopPlatform } from '../../src/renderer/platform/platform';
import { setStatus } from '../../src/renderer/state/frame/status';
import { THEME_COMMANDS, themeState } from '../../src/renderer/state/frame/themes';
import type { AppWindow } from '../../src/renderer/window/appWindow';
import { createAppWindow } from '../../src/renderer/window/createAppWindow';
import { startFeatures } from '../../src/renderer/window/feature';
import { AppWindowContext, useSlice } from '../../src/renderer/window/hooks';
import { playIdleCore } from '../idleCore';
import { Buttons, Choices, Colors, Fields, Numbers, Shelf } from './Controls';
import { Icons } from './Icons';
import { Actions, Dialogs, Menus, Pages } from './Overlays';

// A core that does nothing, but for a file dialog in which a file is chosen at once.
playIdleCore({
  // Only the first filter is looked at, and the title is ignored.
  async openFiles(_title, [filter]) {
    // The last extension offered names the file: pfx and p12, in that order, give moi.p12.
    const name = `moi.${filter?.extensions.at(-1)}`;
    return [{ name, path: `/${name}`, bytes: new Uint8Array(7) }];
  },
});

function KitPage() {
  // Read from the shared state, so the pressed button follows the theme however it was changed.
  const { theme } = useSlice(themeState);
  return (
    <>
      <header className="control-row kit-bar">
        <h1>Ostrel PDF</h1>
        {Object.entries(THEME_COMMANDS).map(([id, its]) => (
          <CommandButton key={id} command={id as CommandId} kind="plain" aria-pressed={its === theme} />
        ))}
        <Select
          aria-label="Language"
          value={lang}
          options={LANGUAGES.map(({ code, label }) => ({ value: code, label }))}
          onChange={code => {
            // The language is set before the reload, as the page must start again in it: texts
            // such as the labels of the layouts are translated only once, while their modules
            // load.
            setLanguage(code);
            location.reload();
          }}
        />
      </header>
      <main className="kit">
        <Buttons />
        <Fields />
        <Choices />
        <Numbers />
        <Colors />
        <Menus />
        <Dialogs />
        <Pages />
        <Actions />
        <Shelf />
        <Icons />
      </main>
      <StatusBar />
    </>
  );
}

document.documentElement.lang = lang;
/** F9 only says its name here: so one sees whether a key has reached the window. */
const toggleRibbon = (app: AppWindow) => setStatus(app, COMMANDS.toggleRibbon.label);
/**
 * Copies of the features, in which only the command toggleRibbon is replaced, in the one that has
 * it. The others keep their commands as they are, and a feature without commands gets no such key.
 */
const features = FEATURES.map(({ commands, ...feature }) => ({
  ...feature,
  ...(commands && { commands: commands.toggleRibbon ? { ...commands, toggleRibbon } : commands }),
}));
/**
 * The idle core is already in place at this point, since playIdleCore is called further up. The
 * window and startFeatures must be given the same list: with FEATURES in either place, the
 * replaced command would be missing there.
 */
const app = createAppWindow(createDesktopPlatform(), features);
startFeatures(app, features);
// Drawn last, within the context from which the samples take their window: useAppWindow in Actions
// needs it to run its work.
createRoot(document.getElementById('root') as HTMLElement).render(
  <AppWindowContext value={app}>
    <KitPage />
  </AppWindowContext>,
);
