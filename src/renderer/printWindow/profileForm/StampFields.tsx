import type { PrintStamp } from '../../../core/printProfiles/printProfile';
import { optionsOf, Row, Select } from '../../components/kit/controls/fields';
import { StampPreview } from '../../components/kit/pages/StampPreview';
import { t, ts } from '../../i18n';
import { useOfferedStamps } from '../../state/stamps/offeredStamps';
import type { PartProps } from './formPart';
import { PlacementSelect } from './PlacementSelect';

const PAGES = optionsOf<PrintStamp['pages']>({
  first: t('Première page'),
  last: t('Dernière page'),
  all: t('Toutes les pages'),
});

export function StampFields({ profile: { stamp }, change }: PartProps) {
  const offered = useOfferedStamps(stamp?.preset);
  const changeStamp = (changed: Partial<PrintStamp>) => stamp && change({ stamp: { ...stamp, ...changed } });

  function choose(id: string | null) {
    const preset = offered.find(stamp => stamp.id === id);
    change({ stamp: preset ? { placement: 'top-right', pages: 'first', author: '', ...stamp, preset } : null });
  }
  return (
    <>
      <Row>
        <Select
          aria-label={t('Tampon')}
          value={stamp?.preset.id ?? null}
          options={[
            { value: null, label: ts('Aucun', 'Aucun (tampon)') },
            ...offered.map(({ id, label }) => ({ value: id, label })),
          ]}
          onChange={choose}
        />
        {stamp && <StampPreview stamp={stamp.preset} />}
      </Row>
      {stamp && (
        <Row>
          <PlacementSelect value={stamp.placement} onChange={placement => changeStamp({ placement })} />
          <Select
            aria-label={t('Pages')}
            value={stamp.pages}
            options={PAGES}
            onChange={pages => changeStamp({ pages })}
          />
          {stamp.preset.dynamic && (
            <input
              type="text"
              aria-label={t('Auteur (sous la date)')}
              placeholder={t('Auteur (sous la date)')}
              value={stamp.author}
              onChange={({ target }) => changeStamp({ author: target.value })}
            />
          )}
        </Row>
      )}
    </>
  );
}
