import { t } from '../../../i18n';
import { RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ToolButton';

/** What adds pages. */
export const PagesGroup = () => (
  <RibbonGroup label={t('Pages')} icon="insertBlank">
    <ToolButton tool="pageBreak" />
    <ToolButton tool="blankPage" />
    <RibbonStack>
      <ToolButton
        tool="columnBreak"
        icon="grid"
        label={t('Saut de colonne')}
        title={t('Dans un paragraphe en colonnes : la suite du texte part en haut de la colonne suivante')}
      />
      <ToolButton
        tool="sectionBreak"
        icon="pageRange"
        label={t('Saut de section')}
        title={t(
          'Nouvelle section sur une page ajoutée (le texte après le curseur y passe) : en-tête, pied de page, numérotation et format de papier propres possibles',
        )}
      />
    </RibbonStack>
  </RibbonGroup>
);
