import type { PrintLogo } from '../../../core/printProfiles/printProfile';
import { Button } from '../../components/kit/controls/Button';
import { optionsOf, Row, Select } from '../../components/kit/controls/fields';
import { LengthInput } from '../../components/kit/controls/LengthInput';
import { t } from '../../i18n';
import { pictureUrl } from '../../pdf/drawing/pictureUrl';
import type { AskingPartProps } from './formPart';
import { PlacementSelect } from './PlacementSelect';
import { pickImage } from './pickFiles';
import { RemoveButton } from './RemoveButton';

const USUAL_WIDTH = 100;
const PAGES = optionsOf<PrintLogo['pages']>({ all: t('Toutes les pages'), first: t('Première page') });

export function LogoFields({ profile: { logo }, change, attempt }: AskingPartProps) {
  const choose = () =>
    attempt(async () => {
      const image = await pickImage(t('Logo'));
      if (image) change({ logo: { image, placement: 'top-left', width: USUAL_WIDTH, pages: 'all' } });
    });
  if (!logo)
    return (
      <Row>
        <span className="profile-choice">{t('Aucun')}</span>
        <Button onClick={choose}>{t('Choisir une image…')}</Button>
      </Row>
    );

  const changeLogo = (changed: Partial<PrintLogo>) => change({ logo: { ...logo, ...changed } });
  return (
    <Row>
      <img className="profile-logo" src={pictureUrl(logo.image)} alt={t('Logo')} />
      <PlacementSelect value={logo.placement} onChange={placement => changeLogo({ placement })} />
      <label>
        {t('Largeur')}
        <LengthInput
          base="pt"
          max={600}
          value={logo.width}
          onChange={width => changeLogo({ width: width ? Math.max(width, 10) : USUAL_WIDTH })}
        />
      </label>
      <Select aria-label={t('Pages')} value={logo.pages} options={PAGES} onChange={pages => changeLogo({ pages })} />
      <RemoveButton onRemove={() => change({ logo: null })} />
    </Row>
  );
}
