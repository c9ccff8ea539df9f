/*
 * Shows the settings for forms among the options. Values come from `useFormSettings`, and each
 * control saves its own key at once through `saveFormSettings`, so there is no draft to apply.
 * What the features of the window provide decides whether the entries about detecting fields and
 * their panel appear. The switches for automatic filling bring their own state with them.
 */
import { t } from '../../../i18n';
import {
  DEFAULT_FORM_SETTINGS,
  type FormSettings,
  saveFormSettings,
  useFormSettings,
} from '../../../state/forms/formSettings';
import { provided } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { ColorInput } from '../../kit/controls/ColorInput';
import { Checkbox, optionsOf, Row, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { AutoFillSwitches } from './AutoFillDialog';

/**
 * The keys are the values that the setting holds, so only the labels may be reworded freely.
 * "perso" is the one that brings up the colour chooser, whose colour is a setting of its own.
 */
const COLORS = optionsOf<FormSettings['highlightColor']>({
  bleu: t('Bleu'),
  jaune: t('Jaune'),
  vert: t('Vert'),
  gris: t('Gris'),
  perso: t('Autre couleur'),
});

/**
 * The names of the settings that are boolean. Each key maps to itself or to `never`, and the
 * lookup at the end makes a union in which `never` vanishes: `focusRect` stays, `customColor`
 * drops out. `flag` can thus not be called for a setting that a checkbox cannot show.
 */
type Flag = { [Key in keyof FormSettings]: FormSettings[Key] extends boolean ? Key : never }[keyof FormSettings];

export function FormOptions() {
  const settings = useFormSettings();
  // Commands and panels exist only if a feature brings them. The hint about calculating by hand
  // names the fields panel, so it needs that panel; the choice to keep the panel closed after
  // detection needs both it and the command. That last box is worded the other way round from its
  // setting, which is why it is negated in both directions.
  const { commands, panels } = useSlice(provided);
  // Makes the checkbox of one boolean setting, saved under its own name.
  const flag = (field: Flag, label: string) => (
    <Checkbox label={label} checked={settings[field]} onChange={on => saveFormSettings({ [field]: on })} />
  );
  // Carries the name of its setting, so the reset button can save it by shorthand. For the
  // comparison only the chosen colour is put in lower case: the default has to be written that
  // way, or the button would stay even when the colours are equal.
  const { requiredColor } = DEFAULT_FORM_SETTINGS;

  return (
    <Section icon="form" title={t('Formulaires')}>
      <Row>
        <Select
          label={t('Couleur de surbrillance des champs')}
          value={settings.highlightColor}
          options={COLORS}
          onChange={highlightColor => saveFormSettings({ highlightColor })}
        />
        {settings.highlightColor === 'perso' && (
          <ColorInput
            aria-label={t('Couleur de surbrillance')}
            value={settings.customColor}
            onChange={customColor => saveFormSettings({ customColor })}
          />
        )}
      </Row>
      <Row>
        {/* biome-ignore lint/a11y/noLabelWithoutControl: it holds the chooser */}
        <label className="labelled">
          {t('Couleur du liseré des champs obligatoires')}
          <ColorInput value={settings.requiredColor} onChange={color => saveFormSettings({ requiredColor: color })} />
        </label>
        {settings.requiredColor.toLowerCase() !== requiredColor && (
          <Button onClick={() => saveFormSettings({ requiredColor })}>{t('Rouge (d’origine)')}</Button>
        )}
      </Row>
      {flag('highlightOnOpen', t('Surligner les champs dès l’ouverture'))}
      {flag('focusRect', t('Afficher un rectangle autour du champ actif'))}
      {flag('autoCalculate', t('Calculer automatiquement les valeurs des champs'))}
      {!settings.autoCalculate && panels.fields && (
        <p className="hint">
          {t(
            'Les champs calculés ne changent plus pendant la saisie : volet Champs › Options › Calculer les champs maintenant.',
          )}
        </p>
      )}
      {flag('announce', t('Signaler à l’ouverture qu’un document contient des champs à remplir'))}
      <AutoFillSwitches remember={t('Remplissage automatique : retenir les réponses saisies et les proposer')} />
      <p className="hint">{t('Liste des réponses retenues : Formulaires › Remplissage automatique.')}</p>
      {commands.detectFields && panels.fields && (
        <Checkbox
          label={t('Volet Champs : ne pas l’afficher automatiquement après Reconnaître les champs')}
          checked={!settings.panelAfterDetect}
          onChange={hidden => saveFormSettings({ panelAfterDetect: !hidden })}
        />
      )}
      {commands.detectFields && (
        <>
          {flag(
            'detectTooltips',
            t('Reconnaître les champs : info-bulle reprise du libellé (lignes ____, …… et cases ☐ du texte)'),
          )}
          {flag(
            'detectLabelsAround',
            t(
              'Reconnaître les champs : libellé cherché aussi dessous ou dessus quand rien ne le précède (lignes et cases du texte)',
            ),
          )}
          <p className="hint">
            {t(
              'La langue des libellés lus sur un formulaire scanné (Reconnaître les champs) est celle de la reconnaissance du texte : Conversion › Langue.',
            )}
          </p>
        </>
      )}
    </Section>
  );
}
