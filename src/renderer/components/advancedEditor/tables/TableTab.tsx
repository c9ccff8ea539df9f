import { t } from '../../../i18n';
import { RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { BoxTools } from '../objects/boxTools';
import { ToolButton } from '../ToolButton';

/** While a table is selected. */
export const TableTab = () => (
  <>
    <RibbonGroup label={t('Lignes')} icon="indentMore">
      <RibbonStack>
        <ToolButton
          tool="addRow"
          icon="indentMore"
          label={t('Insérer une ligne')}
          title={t('Ligne vide sous la cellule active')}
        />
        <ToolButton
          tool="removeRow"
          icon="indentLess"
          label={t('Supprimer la ligne')}
          title={t('Retirer la ligne de la cellule active')}
        />
      </RibbonStack>
    </RibbonGroup>
    <RibbonGroup label={t('Colonnes')} icon="grid">
      <RibbonStack>
        <ToolButton
          tool="addColumn"
          icon="indentMore"
          label={t('Insérer une colonne')}
          title={t('Colonne vide à droite de la cellule active')}
        />
        <ToolButton
          tool="removeColumn"
          icon="indentLess"
          label={t('Supprimer la colonne')}
          title={t('Retirer la colonne de la cellule active')}
        />
      </RibbonStack>
    </RibbonGroup>
    <RibbonGroup label={t('Tableau')} icon="grid">
      <RibbonStack>
        <BoxTools pushTitle={t('Le texte situé sous le tableau descend')} removeLabel={t('Supprimer le tableau')} />
      </RibbonStack>
    </RibbonGroup>
  </>
);
