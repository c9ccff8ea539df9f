/*
 * Draws the option sections for full screen, viewing tools, page rendering, the graphics card and
 * the unit of measure. Most controls are thin: they show a value from a store or hook and hand a
 * change straight back to its setter. The graphics section differs, as it asks the platform for
 * its state asynchronously and must undo a change that is refused. Lists built outside the
 * components call t once, when the module loads, so their labels keep the language of that moment.
 */
import { useEffect, useState } from 'react';
import type { GraphicsState } from '../../../bridge/workstation';
import { UNIT_LABELS } from '../../../core/geometry/lengths';
import { PRESENTATION_KEY, type Presentation, parsePresentation } from '../../../core/viewer/presentation';
import { lang, locale, t } from '../../i18n';
import { useAccessibility } from '../../state/accessibility';
import { loadViewFrame, saveViewFrame } from '../../state/pages/thumbnails';
import { readStored, writeStoredJson } from '../../state/storage/storage';
import { needsLayers, type RenderPrefs, setRenderPrefs, useRenderPrefs } from '../../state/viewer/renderPrefs';
import { setMeasureUnit } from '../../state/viewer/viewAids';
import { loadHandClick, saveHandClick } from '../../state/viewer/viewer';
import { useAppWindow } from '../../window/hooks';
import { Checkbox, optionsOf, RadioGroup, Row, Select } from '../kit/controls/fields';
import { NumberField } from '../kit/controls/NumberField';
import { hinted, useStored, useStoredFields } from '../kit/controls/optionControls';
import { Section } from '../kit/dialogs/Section';
import { useMeasureUnit } from '../kit/useMeasureUnit';

/**
 * The type ties the keys to the values a presentation accepts for its bar. Choosing none also
 * disables the opacity slider, though its stored value stays.
 */
const CORNERS = optionsOf<Presentation['bar']>({
  'bottom-right': t('en bas à droite'),
  'bottom-left': t('en bas à gauche'),
  'top-right': t('en haut à droite'),
  'top-left': t('en haut à gauche'),
  none: t('aucune'),
});

/**
 * Used both when the timer is switched on and as the number shown while it is off.
 */
const USUAL_SECONDS = 5;

/**
 * Zero seconds means that pages do not turn by themselves, so one number holds both the switch and
 * the interval. Unticking writes 0 and gives up the earlier interval: 12 becomes 0, the disabled
 * field shows 5, and ticking again stores 5. The field's minimum of 1 keeps typing from being a
 * second way to switch the timer off.
 */
export function PresentationOption() {
  const [prefs, change] = useStoredFields(
    () => parsePresentation(readStored(PRESENTATION_KEY)),
    prefs => writeStoredJson(PRESENTATION_KEY, prefs),
  );
  // Limited to the three boolean fields, so the computed key cannot write a boolean into a number
  // or a colour.
  const flag = (field: 'loop' | 'clickNav' | 'cursorVisible', label: string) => (
    <Checkbox label={label} checked={prefs[field]} onChange={on => change({ [field]: on })} />
  );
  // Labels the checkbox visibly and the number field for screen readers, which otherwise has no
  // name of its own.
  const every = t('Page suivante toutes les');
  return (
    <Section icon="eye" title={t('Plein écran (Ctrl+L)')}>
      <Row>
        <Checkbox
          label={every}
          checked={prefs.seconds > 0}
          onChange={on => change({ seconds: on ? USUAL_SECONDS : 0 })}
        />
        <NumberField
          aria-label={every}
          value={prefs.seconds || USUAL_SECONDS}
          min={1}
          max={3600}
          disabled={!prefs.seconds}
          onChange={seconds => change({ seconds })}
        />
        {t('secondes')}
      </Row>
      {flag('loop', t('Après la dernière page, revenir à la première'))}
      {flag('clickNav', t('Clic gauche : page suivante ; clic droit : page précédente'))}
      {flag('cursorVisible', t('Curseur toujours visible'))}
      <Row>
        <label>
          {t('Couleur du fond')}
          <input type="color" value={prefs.background} onChange={event => change({ background: event.target.value })} />
        </label>
        <Select
          label={t('Barre de navigation')}
          value={prefs.bar}
          options={CORNERS}
          onChange={bar => change({ bar })}
        />
        <label>
          {t('opacité')}
          <input
            type="range"
            min={0.2}
            max={1}
            step={0.1}
            value={prefs.barOpacity}
            disabled={prefs.bar === 'none'}
            onChange={event => change({ barOpacity: event.target.valueAsNumber })}
          />
        </label>
      </Row>
    </Section>
  );
}

/**
 * The keys are the values passed to saveHandClick, so renaming one affects settings already
 * stored, not just the label.
 */
const HAND_CLICKS = optionsOf({
  none: t('ne fait rien'),
  next: t('passe à la page suivante'),
  scroll: t('fait défiler d’un écran'),
});

/**
 * The two settings are independent: each has its own load and save pair, and changing one does not
 * write the other.
 */
export function ViewToolsOption() {
  const [handClick, setHandClick] = useStored(loadHandClick, saveHandClick);
  const [frame, setFrame] = useStored(loadViewFrame, saveViewFrame);
  return (
    <Section icon="eye" title={t('Outils d’affichage')}>
      <Select
        label={t('Outil Main, un clic sans glisser')}
        value={handClick}
        options={HAND_CLICKS}
        onChange={setHandClick}
      />
      <Checkbox
        label={t('Vignettes : encadrer la partie de la page affichée (le cadre se déplace pour changer la vue)')}
        checked={frame}
        onChange={setFrame}
      />
    </Section>
  );
}

/**
 * The values are booleans, which lets the radio group write its choice directly into thinLines
 * without translating it.
 */
const LINES = [
  { value: false, label: t('Traits à leur épaisseur d’origine') },
  { value: true, label: hinted(t('Traits d’un pixel'), t('— plans et schémas plus lisibles en petit.')) },
];

const TEXT_SMOOTHING = optionsOf<RenderPrefs['textSmoothing']>({
  screen: t('Écran (lissage standard)'),
  none: t('Aucun (bords nets)'),
  lcd: t('Écran LCD (sous-pixels rouge, vert, bleu)'),
});

/**
 * Shows the preferences from useRenderPrefs and keeps no copy here. The first hint depends on more
 * than this section: it appears only if reading colours are in use, their scope is not everything,
 * and needsLayers says that the chosen rendering needs layers. That is the combination in which
 * text and lines stay smoothed whatever is chosen above.
 */
export function RenderOption() {
  const prefs = useRenderPrefs();
  const { colors, scope } = useAccessibility();
  // setRenderPrefs receives the whole set, so the current values are spread first and the changed
  // fields last. With the order reversed, the old values would win and no control would have an
  // effect.
  const change = (fields: Partial<RenderPrefs>) => setRenderPrefs({ ...prefs, ...fields });
  // Both texts are used twice: title heads the section and names its radio group, greek labels the
  // checkbox and its number field.
  const [title, greek] = [t('Rendu des pages à l’écran'), t('Griser le texte de moins de')];
  return (
    <Section icon="eye" title={title}>
      <RadioGroup label={title} value={prefs.thinLines} options={LINES} onChange={thinLines => change({ thinLines })} />
      <Select
        label={t('Lissage du texte')}
        value={prefs.textSmoothing}
        options={TEXT_SMOOTHING}
        onChange={textSmoothing => change({ textSmoothing })}
      />
      <Checkbox
        label={hinted(
          t('Lisser les dessins au trait'),
          t('— décoché : traits et contours nets, sans dégradé sur leurs bords.'),
        )}
        checked={prefs.smoothLines}
        onChange={smoothLines => change({ smoothLines })}
      />
      <Checkbox
        label={hinted(t('Lisser les images agrandies'), t('— décoché : pixels nets (scans, codes-barres).'))}
        checked={prefs.smoothImages}
        onChange={smoothImages => change({ smoothImages })}
      />
      <Row>
        <Checkbox label={greek} checked={prefs.greekText} onChange={greekText => change({ greekText })} />
        <NumberField
          aria-label={greek}
          value={prefs.greekPixels}
          min={2}
          max={40}
          disabled={!prefs.greekText}
          onChange={greekPixels => change({ greekPixels })}
        />
        {hinted(
          t('pixels'),
          t('— le texte trop petit pour être lu devient un trait gris (affichage plus rapide à parcourir).'),
        )}
      </Row>
      {colors !== 'document' && scope !== 'all' && needsLayers(prefs) && (
        <p className="hint">
          {t(
            'Avec les couleurs de lecture du texte noir seulement (Accessibilité), le texte et les traits restent lissés.',
          )}
        </p>
      )}
      <p className="hint">{t('Affichage seulement : le fichier, l’impression et les exports ne changent pas.')}</p>
    </Section>
  );
}

/**
 * The box is ticked only if acceleration is wanted and has not been switched off automatically. A
 * start in safe mode leaves the tick alone and only adds a hint, because it concerns this launch
 * and not the setting.
 */
export function GraphicsOption() {
  const { graphics } = useAppWindow().platform.stability;
  const [state, setState] = useState<GraphicsState>();
  // The void keeps the promise from being returned to React, which expects a cleanup function or
  // nothing. If the state cannot be read it stays undefined, and the section is not drawn.
  useEffect(() => void graphics.state().then(setState, () => undefined), [graphics]);
  if (!state) return null;

  // Shows the choice before the platform has confirmed it. Clearing autoOff is what lets the tick
  // appear: with wanted true and a date in autoOff the box is unticked, and ticking it leaves
  // wanted true and autoOff null. It also removes the sentence about the automatic cut.
  const change = (wanted: boolean) => {
    setState({ ...state, wanted, autoOff: null });
    // A refusal brings back the whole state from before the click, including the date in autoOff.
    graphics.set(wanted).catch(() => setState(state));
  };
  // The second and third entries may be null or false; they are filtered out before the sentences
  // are joined, so no such word reaches the screen.
  const hints = [
    t(
      'Pris en compte au prochain démarrage d’Ostrel PDF. À décocher si la fenêtre reste vide, clignote ou s’affiche mal : l’affichage passe alors par le processeur, un peu moins fluide.',
    ),
    state.autoOff &&
      t(
        'Coupée automatiquement le {date} : la carte graphique s’est arrêtée plusieurs fois au démarrage. Cochez la case pour la réessayer.',
        { date: new Date(state.autoOff).toLocaleDateString(locale) },
      ),
    state.safeMode && t('Démarrage sans échec : coupée pour ce lancement, quel que soit ce réglage.'),
  ];
  return (
    <Section icon="eye" title={t('Carte graphique')}>
      <Checkbox
        label={t('Utiliser l’accélération matérielle (carte graphique)')}
        checked={state.wanted && !state.autoOff}
        onChange={change}
      />
      <p className="hint">{hints.filter(Boolean).join(' ')}</p>
    </Section>
  );
}

/**
 * The constant tuple keeps the exact unit names as types, so that the list offers just what
 * setMeasureUnit is given.
 */
const UNITS = (['cm', 'mm', 'in', 'pt'] as const).map(value => {
  const label = t(UNIT_LABELS[value]);
  // German nouns keep their capital letter; in the other languages the label continues the phrase
  // before the list and is put in lower case.
  return { value, label: lang === 'de' ? label : label.toLowerCase() };
});

/**
 * The unit comes from a hook rather than from local state, so the list follows the shared setting
 * instead of a copy of its own.
 */
export function UnitOption() {
  const unit = useMeasureUnit();
  return (
    <Section icon="layout" title={t('Unité de mesure')}>
      <Select label={t('Longueurs en')} value={unit} options={UNITS} onChange={setMeasureUnit} />
      <p className="hint">
        {t('Toutes les longueurs : règles, marges, formats de page. Les polices et les traits restent en points.')}
      </p>
    </Section>
  );
}
