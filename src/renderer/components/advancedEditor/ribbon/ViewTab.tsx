/*
 * Builds the tab for what the editor shows: side panes, page aids, the choice of ribbon groups,
 * and zoom. Two kinds of state lie behind it: the open pane is in editorUi, while the aids and the
 * hidden groups are in advancedPrefs. The groups read these slices and write back through the
 * window, so a click comes round again as a new render and no component keeps a copy.
 */
import { t } from '../../../i18n';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import { editorUi, togglePane } from '../../../state/advancedEditor/editorUi';
import { formatMeasure } from '../../../state/viewer/viewAids';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { MenuCheck } from '../../kit/menus/Menu';
import { useMeasureUnit } from '../../kit/useMeasureUnit';
import { RibbonButton, RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonMenuButton } from '../../ribbon/RibbonMenu';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ListField } from '../../ribbonTabs/formatControls';
import { PrefButton } from '../PrefButton';
import { usePanes } from '../panel/panes';
import { HIDEABLE_GROUPS, toggleGroup } from './hiddenGroups';
import { ZoomGroup } from './ZoomGroup';

export const ViewTab = () => (
  <>
    <PanesGroup />
    <AidsGroup />
    <RibbonGroup label={t('Ruban')} icon="settings" keep>
      <ShownGroups />
    </RibbonGroup>
    <ZoomGroup label={t('Zoom')} />
  </>
);

/**
 * The state holds a single pane id, so pressing another button moves the mark instead of adding
 * one. For the pane that is left out, the callback gives false, which React draws as nothing.
 */
function PanesGroup() {
  const app = useAppWindow();
  const open = useSlice(editorUi, ui => ui.pane);
  return (
    <RibbonGroup label={t('Volets')} icon="bookmarks">
      {usePanes().map(
        // The pane of the changes is opened where they are followed.
        ({ id, icon, label, description }) =>
          id !== 'track' && (
            <RibbonButton
              key={id}
              icon={icon}
              label={label}
              title={description}
              pressed={open === id}
              onClick={() => togglePane(app, id)}
            />
          ),
      )}
    </RibbonGroup>
  );
}

/**
 * In millimetres, the unit in which gridMm is stored.
 */
const GRID_STEPS = [2, 5, 10, 20];

function AidsGroup() {
  const app = useAppWindow();
  const { gridMm } = useSlice(advancedPrefs);
  const unit = useMeasureUnit();
  // Only the label follows the user's unit; the value stays in millimetres. Choosing the entry for
  // 10 stores 10 even where the label is written in another unit, so a change of unit leaves the
  // grid as it was.
  const steps = GRID_STEPS.map(mm => ({ value: mm, label: formatMeasure(mm, 'mm', unit) }));
  return (
    <RibbonGroup label={t('Repères')} icon="grid">
      <RibbonStack>
        <PrefButton pref="rulers" icon="grid" label={t('Règles')} />
        <PrefButton
          pref="grid"
          icon="grid"
          label={t('Quadrillage')}
          title={t('Quadrillage sur les pages (pas réglable)')}
        />
        <ListField
          name={t('Pas du quadrillage')}
          title={t('Pas du quadrillage')}
          value={gridMm}
          options={steps}
          onChange={gridMm => app.set(advancedPrefs, { gridMm })}
        />
      </RibbonStack>
      <RibbonStack>
        <PrefButton
          pref="snap"
          icon="grid"
          label={t('Aligner sur le quadrillage')}
          title={t('Objets ajoutés déplacés et redimensionnés par pas du quadrillage')}
        />
        <PrefButton
          pref="baselines"
          icon="paragraph"
          label={t('Lignes de base')}
          title={t('Montrer la ligne de base de chaque ligne du texte d’origine')}
        />
      </RibbonStack>
    </RibbonGroup>
  );
}

/** The menu stays open: one often wants several. */
function ShownGroups() {
  const app = useAppWindow();
  // The list holds what is hidden, not what is shown, so the check marks are its reverse: with an
  // empty list all entries are checked. The entries are compared by their untranslated names, and
  // t is applied just for display.
  const { hidden } = useSlice(advancedPrefs);
  return (
    <RibbonMenuButton
      icon="settings"
      label={t('Groupes affichés')}
      title={t('Masquer ou afficher des groupes de l’onglet Édition avancée')}
    >
      {HIDEABLE_GROUPS.map(group => (
        <button
          key={group}
          type="button"
          role="menuitemcheckbox"
          aria-checked={!hidden.includes(group)}
          tabIndex={-1}
          className="menu-item"
          onClick={() => toggleGroup(app, group)}
        >
          <MenuCheck checked={!hidden.includes(group)} />
          <span className="menu-item-label">{t(group)}</span>
        </button>
      ))}
    </RibbonMenuButton>
  );
}
