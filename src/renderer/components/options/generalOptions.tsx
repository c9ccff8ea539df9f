/*
 * Draws the general options: language, theme, what happens at startup and the return of hidden
 * questions. Language and theme go through the application's own setters and commands, while the
 * splash screen setting is kept by the platform and has to be read and written asynchronously. The
 * check for the default program is offered only where the platform provides that service.
 */
import { useEffect, useState } from 'react';
import type { LanguageCode } from '../../../core/i18n';
import { COMMANDS } from '../../commands';
import { LANGUAGES, lang, setLanguage, storedLanguage, t } from '../../i18n';
import { loadCheckDefault, saveCheckDefault } from '../../state/defaultApp';
import { THEME_COMMANDS, themeState } from '../../state/frame/themes';
import { setScanPrompt } from '../../state/ocr/scanPrompt';
import { clearSessionChoices } from '../../state/storage/sessionChoices';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Checkbox, Field, RadioGroup, Select } from '../kit/controls/fields';
import { hinted, useStored } from '../kit/controls/optionControls';
import { Section } from '../kit/dialogs/Section';

export function LanguageOption() {
  const { platform } = useAppWindow();
  // chosen is the stored language and lang the one now running. They differ after a change until
  // the next start, and that difference is what brings up the hint to reopen the program.
  const [chosen, choose] = useStored(storedLanguage, (code: LanguageCode) => {
    setLanguage(code);
    // The core speaks before any page at the next start.
    platform.language.sync(code);
  });
  return (
    <Section icon="globe" title={t('Langue')}>
      <Field
        label={t('Langue de l’interface')}
        hint={chosen === lang ? undefined : t('Fermez puis rouvrez Ostrel PDF pour afficher la nouvelle langue.')}
      >
        <Select
          value={chosen}
          options={LANGUAGES.map(({ code, label }) => ({ value: code, label }))}
          onChange={choose}
        />
      </Field>
    </Section>
  );
}

/**
 * Object.keys returns plain strings; the cast restores the command names so that they can index
 * COMMANDS and THEME_COMMANDS.
 */
const THEME_IDS = Object.keys(THEME_COMMANDS) as (keyof typeof THEME_COMMANDS)[];

/**
 * Options are identified by command, not by theme. The current theme is therefore looked up
 * backwards to find its command, with themeSystem if none matches, and a choice simply runs the
 * command whose id is the option's value.
 */
export function ThemeOption() {
  const app = useAppWindow();
  const { theme } = useSlice(themeState);
  const options = THEME_IDS.map(id => {
    const { label, description } = COMMANDS[id];
    return { value: id, label: description ? hinted(label, `— ${description}`) : label };
  });
  return (
    <Section icon="palette" title={t('Thème')}>
      <RadioGroup
        label={t('Thème')}
        value={THEME_IDS.find(id => THEME_COMMANDS[id] === theme) ?? 'themeSystem'}
        options={options}
        onChange={app.command}
      />
    </Section>
  );
}

/**
 * The splash option has a component of its own, so its loading does not hold back the rest of the
 * section.
 */
export function StartOption() {
  const { defaultApp } = useAppWindow().platform;
  const [checksDefault, setChecksDefault] = useStored(loadCheckDefault, saveCheckDefault);
  return (
    <Section icon="clock" title={t('Démarrage')}>
      {defaultApp && (
        <Checkbox
          label={t('Vérifier qu’Ostrel PDF est le logiciel PDF par défaut')}
          checked={checksDefault}
          onChange={setChecksDefault}
        />
      )}
      <SplashOption />
    </Section>
  );
}

/**
 * Until the platform answers, enabled is undefined: the box looks ticked but is disabled, so that
 * no click can be overtaken by the late answer.
 */
function SplashOption() {
  const { splash } = useAppWindow().platform;
  const [enabled, setEnabled] = useState<boolean>();
  // A failed reading counts as enabled, which also unlocks the box. The void keeps the promise
  // from being taken for the effect's cleanup.
  useEffect(() => void splash.enabled().then(setEnabled, () => setEnabled(true)), [splash]);
  // The tick moves at once and goes back to its opposite if the platform refuses the change.
  function change(on: boolean) {
    setEnabled(on);
    splash.setEnabled(on).catch(() => setEnabled(!on));
  }
  return (
    <>
      <Checkbox
        label={t('Afficher l’écran de démarrage au lancement')}
        checked={enabled ?? true}
        disabled={enabled === undefined}
        onChange={change}
      />
      <p className="hint">{t('Décoché : la fenêtre s’ouvre directement une fois le logiciel prêt.')}</p>
    </>
  );
}

/**
 * Resets three sources of hidden questions. The confirmation names the default program only where
 * the platform can check it, so it matches what askAgain has really restored.
 */
export function MessagesOption() {
  const { defaultApp } = useAppWindow().platform;
  const [done, setDone] = useState(false);
  // Everything here is stored or cleared synchronously, so done can be set straight after. It is
  // not reset while the component stays, and the confirmation remains on screen.
  function askAgain() {
    if (defaultApp) saveCheckDefault(true);
    setScanPrompt(true);
    clearSessionChoices();
    setDone(true);
  }
  return (
    <Section icon="comment" title={t('Messages')}>
      <p className="hint">
        {t('Les questions masquées par « Ne plus proposer » ou « Ne plus demander » reviennent toutes.')}
      </p>
      <Button onClick={askAgain}>{t('Réactiver tous les messages')}</Button>
      {done && (
        <p role="status">
          {defaultApp
            ? t('C’est fait : document numérisé, logiciel PDF par défaut, suppression de pages.')
            : t('C’est fait : document numérisé, suppression de pages.')}
        </p>
      )}
    </Section>
  );
}
