import { t } from '../../i18n';
import { Button } from '../kit/Button';
import { Checkbox, optionsOf, RadioGroup, Select, Trouble } from '../kit/fields';
import { Section } from '../kit/Section';
import { chosenPages, type PagesChoice } from './choiceOf';
import type { PrintOffer } from './printOffer';

const SUBSETS = optionsOf<PagesChoice['subset']>({
  all: t('toutes ces pages'),
  odd: t('les pages impaires'),
  even: t('les pages paires'),
});

interface PagesSectionProps {
  offer: PrintOffer;
  chosen: PagesChoice;
  choose(change: Partial<PagesChoice>): void;
  reverse: boolean;
  setReverse(reverse: boolean): void;
  onTrace(): void;
}

export function PagesSection({ offer, chosen, choose, reverse, setReverse, onTrace }: PagesSectionProps) {
  const { pageCount, currentPage, selectedPages, view, zone } = offer;
  const isWrong = chosen.which === 'range' && chosenPages({ ...chosen, subset: 'all' }, offer).length === 0;
  return (
    <Section icon="pages" title={t('Pages')}>
      <RadioGroup<PagesChoice['which']>
        label={t('Pages')}
        value={chosen.which}
        onChange={which => choose({ which })}
        options={[
          { value: 'all', label: t('Toutes ({pageCount})', { pageCount }) },
          { value: 'current', label: t('Page courante ({currentPage})', { currentPage }) },
          {
            value: 'selection',
            label: t('Pages sélectionnées ({x})', { x: selectedPages.length }),
            disabled: selectedPages.length === 0,
          },
          {
            value: 'view',
            label: t('Vue affichée'),
            disabled: !view,
            title: view
              ? t('La partie de la page courante visible à l’écran.')
              : t('La page courante est visible en entier : choisissez « Page courante ».'),
          },
          {
            value: 'zone',
            label: zone ? t('Zone tracée (page {page})', { page: zone.page }) : t('Zone tracée'),
            disabled: !zone,
            title: t('Une zone tracée sur une page (tableau, plan, extrait).'),
            beside: <Button onClick={onTrace}>{t('Tracer une zone…')}</Button>,
          },
          {
            value: 'range',
            label: t('Pages'),
            beside: (
              <input
                type="text"
                aria-label={t('Plage de pages')}
                aria-invalid={isWrong}
                placeholder={t('ex. 1-3, 8, 10-')}
                value={chosen.range}
                onFocus={({ target }) => target.select()}
                onClick={() => choose({ which: 'range' })}
                onChange={({ target }) => choose({ which: 'range', range: target.value })}
              />
            ),
            details: isWrong && (
              <Trouble>
                {t('Plage invalide : utilisez par exemple « 1-3, 8, 10- » (pages 1 à {pageCount}).', { pageCount })}
              </Trouble>
            ),
          },
        ]}
      />
      <Select label={t('Imprimer')} value={chosen.subset} options={SUBSETS} onChange={subset => choose({ subset })} />
      <Checkbox
        label={t('Ordre inversé')}
        title={t('De la dernière feuille à la première (recto verso à la main, imprimante qui empile face dessus).')}
        checked={reverse}
        onChange={setReverse}
      />
    </Section>
  );
}
