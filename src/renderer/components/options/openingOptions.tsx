/*
 * Draws the options for how documents open: in tabs or windows, where a link to another file
 * leads, and which view a document begins with. The choices are read and saved through
 * stored-value hooks, the opening view as one set of fields and the two modes separately. The
 * lists are built once when the module loads, their keys being the values that are saved.
 */
import type { OpenPrefs } from '../../../core/viewer/openingView';
import { t } from '../../i18n';
import { loadOpenPrefs, saveOpenPrefs } from '../../state/files/openingView';
import { loadOpenMode, saveOpenMode } from '../../state/frame/tabs';
import { loadLinkFileMode, saveLinkFileMode } from '../../state/links';
import { Checkbox, type Option, optionsOf, RadioGroup, Row, Select } from '../kit/controls/fields';
import { hinted, useStored, useStoredFields } from '../kit/controls/optionControls';
import { Section } from '../kit/dialogs/Section';

/**
 * The keys are what saveOpenMode receives. The part after the dash goes through hinted, apart from
 * the name of the choice.
 */
const OPEN_MODES = optionsOf({
  tabs: hinted(
    t('Dans des onglets'),
    t('— tous les documents dans la même fenêtre (Ctrl+Tab pour passer de l’un à l’autre).'),
  ),
  windows: hinted(t('Dans des fenêtres séparées'), t('— une fenêtre par document.')),
});

/**
 * Opening beside the document follows the mode chosen above it, so tab may also mean a new window.
 */
const LINK_MODES = optionsOf({
  tab: t('à côté du document (nouvel onglet ou nouvelle fenêtre, selon le réglage ci-dessus)'),
  here: t('à la place du document (enregistrement proposé s’il a été modifié)'),
});

export function OpenModeOption() {
  const [mode, setMode] = useStored(loadOpenMode, saveOpenMode);
  const [linkMode, setLinkMode] = useStored(loadLinkFileMode, saveLinkFileMode);
  // Each text is both shown on the page and used to name its radio group, which keeps the visible
  // and the spoken label the same.
  const [title, ofLinks] = [t('Ouverture des documents'), t('Un lien vers un autre PDF ouvre ce fichier :')];
  return (
    <Section icon="file" title={title}>
      <RadioGroup label={title} value={mode} options={OPEN_MODES} onChange={setMode} />
      <p>{ofLinks}</p>
      <RadioGroup label={ofLinks} value={linkMode} options={LINK_MODES} onChange={setLinkMode} />
    </Section>
  );
}

/**
 * For the first two sources the default view still matters: it serves when the document or this
 * computer has no view to offer. The controls below are therefore not disabled by this choice.
 */
const SOURCES = optionsOf({
  document: hinted(t('Vue enregistrée dans le document'), t('— sinon la vue par défaut ci-dessous.')),
  last: hinted(
    t('Reprendre la dernière vue'),
    t('— page, zoom et disposition où le document a été laissé sur ce poste.'),
  ),
  default: t('Toujours la vue par défaut'),
});

/**
 * The cover page is not part of these values; it is a field of its own, set by the checkbox beside
 * the list.
 */
const LAYOUTS = optionsOf({
  continuous: t('une page continue'),
  single: t('une page'),
  twoContinuous: t('deux pages continues'),
  two: t('deux pages'),
});

/**
 * A zoom is either a word, for a fit that depends on the window, or a number as a factor. The
 * factor 1.25 is shown as 125 %. The four factors are exact in binary, so multiplying them by 100
 * leaves no stray decimals; one such as 1.1 would need rounding.
 */
const ZOOMS: Option<OpenPrefs['zoom']>[] = [
  ...optionsOf({ page: t('page entière'), width: t('largeur de page'), height: t('hauteur de page') }),
  ...[0.75, 1, 1.25, 1.5].map(value => ({ value, label: `${value * 100} %` })),
];

/**
 * Each control changes one field of the same stored set. The last checkbox writes true or
 * undefined, not false: documentUi is optional, and a missing value reads as unticked through the
 * double negation.
 */
export function OpenViewOption() {
  const [prefs, change] = useStoredFields(loadOpenPrefs, saveOpenPrefs);
  const title = t('Affichage à l’ouverture');
  return (
    <Section icon="eye" title={title}>
      <RadioGroup label={title} value={prefs.source} options={SOURCES} onChange={source => change({ source })} />
      <Row>
        <Select
          label={t('Disposition par défaut')}
          value={prefs.layout}
          options={LAYOUTS}
          onChange={layout => change({ layout })}
        />
        <Checkbox label={t('page de garde seule')} checked={prefs.cover} onChange={cover => change({ cover })} />
      </Row>
      <Select label={t('Zoom par défaut')} value={prefs.zoom} options={ZOOMS} onChange={zoom => change({ zoom })} />
      <Checkbox
        label={hinted(
          t(
            'Respecter la vue initiale des documents : volet, plein écran, fenêtre ajustée ou centrée, barres masquées',
          ),
          t('(décoché : l’affichage reste celui d’Ostrel PDF ; F9 rétablit toujours les barres masquées)'),
        )}
        checked={!!prefs.documentUi}
        onChange={on => change({ documentUi: on || undefined })}
      />
    </Section>
  );
}
