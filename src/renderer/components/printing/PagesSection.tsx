import { t } from '../../i18n';
import { Button } from '../kit/controls/Button';
import { Checkbox } from '../kit/controls/fields';
import { PageFields } from '../kit/controls/PageFields';
import { Section } from '../kit/dialogs/Section';
import { type PagesChoice, printedPages } from './choiceOf';
import type { PrintOffer } from './printOffer';

const SUBSETS = {
  label: t('Imprimer'),
  all: t('toutes ces pages'),
  odd: t('les pages impaires'),
  even: t('les pages paires'),
};

interface PagesSectionProps {
  offer: PrintOffer;
  chosen: PagesChoice;
  choose(change: Partial<PagesChoice>): void;
  reverse: boolean;
  setReverse(reverse: boolean): void;
  onTrace(): void;
}

export function PagesSection({ offer, chosen, choose, reverse, setReverse, onTrace }: PagesSectionProps) {
  const { current, view, zone } = offer;
  return (
    <Section icon="pages" title={t('Pages')}>
      <PageFields
        label={t('Pages')}
        offer={offer}
        value={chosen}
        onChange={choose}
        choices={{
          all: true,
          current: t('Page courante ({currentPage})', { currentPage: current }),
          selected: true,
          range: true,
        }}
        more={[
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
        ]}
        parity={SUBSETS}
        outcome={t('{length} page(s) à imprimer', { length: printedPages(chosen, offer).length })}
      />
      <Checkbox
        label={t('Ordre inversé')}
        title={t('De la dernière feuille à la première (recto verso à la main, imprimante qui empile face dessus).')}
        checked={reverse}
        onChange={setReverse}
      />
    </Section>
  );
}
