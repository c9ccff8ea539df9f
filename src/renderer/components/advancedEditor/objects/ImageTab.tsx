import { t } from '../../../i18n';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { BoxTools } from './boxTools';

/** While an added picture is selected. */
export const ImageTab = () => (
  <RibbonGroup label={t('Image')} icon="insertImage">
    <BoxTools pushTitle={t('Le texte situé sous l’image descend')} removeLabel={t('Supprimer l’image')} />
  </RibbonGroup>
);
