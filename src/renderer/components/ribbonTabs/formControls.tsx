import { HIGHLIGHT_KINDS } from '../../../core/forms/highlightKinds';
import { t } from '../../i18n';
import { optionsOf } from '../kit/controls/fields';
import { RibbonButton } from '../ribbon/RibbonButton';
import { MenuItem } from '../ribbon/RibbonMenu';
import { Menu, useInputs } from './controls';

export function HighlightKindMenu() {
  const { highlightKind = 'all', setHighlightKind } = useInputs();
  return (
    <Menu
      icon="highlight"
      label={t(HIGHLIGHT_KINDS[highlightKind])}
      title={t('Type de champ surligné par « Surligner les champs »')}
    >
      {optionsOf(HIGHLIGHT_KINDS).map(({ value, label }) => (
        <MenuItem key={value} checked={value === highlightKind} onClick={() => setHighlightKind?.(value)}>
          {t(label)}
        </MenuItem>
      ))}
    </Menu>
  );
}

const TAB_ORDERS = optionsOf({
  rows: t('Par lignes (de gauche à droite, puis de haut en bas)'),
  columns: t('Par colonnes (de haut en bas, puis de gauche à droite)'),
  structure: t('Selon la structure du document'),
  manual: t('Champ par champ (ordre du volet Champs, ▲ ▼)'),
});

function TabOrderItems() {
  const { fieldTabOrder, setFieldTabOrder, tabPicking = false, startTabPicking } = useInputs();
  return (
    <>
      {TAB_ORDERS.map(({ value, label }) => (
        <MenuItem key={value} checked={value === fieldTabOrder} onClick={() => setFieldTabOrder?.(value)}>
          {label}
        </MenuItem>
      ))}
      <MenuItem checked={tabPicking} onClick={startTabPicking}>
        {t('Définir l’ordre en cliquant les champs (numéro sur chaque champ)')}
      </MenuItem>
      <MenuItem checked={!fieldTabOrder} onClick={() => setFieldTabOrder?.(null)}>
        {t('Celui du fichier (inchangé)')}
      </MenuItem>
    </>
  );
}

export const tabOrderMenu = (
  <Menu
    icon="tabOrder"
    label={t('Ordre de tabulation')}
    title={t("Ordre dans lequel la touche Tab passe d'un champ à l'autre")}
  >
    <TabOrderItems />
  </Menu>
);

export function FieldClipboard() {
  const { hasDoc, selectedFieldCount, copyFields, canPasteFields, pasteFields } = useInputs();
  return (
    <>
      <RibbonButton
        icon="copy"
        label={t('Copier')}
        title={t('Copier les champs sélectionnés (Ctrl + C)')}
        disabled={!selectedFieldCount}
        onClick={() => copyFields?.(false)}
      />
      <RibbonButton
        icon="cut"
        label={t('Couper')}
        title={t('Couper les champs sélectionnés (Ctrl + X)')}
        disabled={!selectedFieldCount}
        onClick={() => copyFields?.(true)}
      />
      <RibbonButton
        icon="paste"
        label={t('Coller')}
        title={t('Coller les champs copiés sur la page affichée (Ctrl + V)')}
        disabled={!hasDoc || !canPasteFields}
        onClick={() => pasteFields?.()}
      />
    </>
  );
}
