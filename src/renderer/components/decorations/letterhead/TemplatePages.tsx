/*
 * Offers either one template page for the whole document or a page-by-page match, with the detail
 * of the chosen mode below. Switching mode reports only `pageByPage`, so the chosen page and the
 * repeat setting survive a change of mind.
 */
import { t } from '../../../i18n';
import { Checkbox, RadioGroup, Row, Select } from '../../kit/controls/fields';
import type { OverlaySettings } from './OverlayFields';
import type { Template } from './readTemplate';

interface TemplatePagesProps {
  template: Template;
  settings: Pick<OverlaySettings, 'pageByPage' | 'once'>;
  onPage(index: number): void;
  onChange(part: Partial<OverlaySettings>): void;
}

const CHOICES = [
  { value: false, label: t('Une page du modèle sur toutes les pages') },
  { value: true, label: t('Page à page (page 1 sur page 1, 2 sur 2…)') },
];

/** Which of its pages are laid; nothing to choose where there is one. */
export function TemplatePages({ template, settings, onPage, onChange }: TemplatePagesProps) {
  const { pageByPage, once } = settings;
  const { pageCount, pageIndex } = template;
  if (pageCount < 2) return null;
  // Values count from 0 and labels from 1: three pages give the values 0 to 2, shown as 1 to 3.
  const pages = Array.from({ length: pageCount }, (_, index) => ({
    value: index,
    label: t('Page {n}', { n: index + 1 }),
  }));
  // The repeat box shows the opposite of `once`, so an absent `once` appears ticked: the last
  // template page is repeated unless the user unticks it.
  return (
    <>
      <RadioGroup
        label={t('Page du modèle')}
        value={pageByPage}
        options={CHOICES}
        onChange={pageByPage => onChange({ pageByPage })}
      />
      {/* Both have one line here, so that nothing moves. */}
      <Row className="template-details">
        {pageByPage ? (
          <Checkbox
            label={t('Répéter la dernière page du modèle sur les pages suivantes')}
            title={t('Décoché : les pages du document au-delà de celles du modèle ne reçoivent rien.')}
            checked={!once}
            onChange={repeats => onChange({ once: !repeats })}
          />
        ) : (
          <Select label={t('Page du modèle')} value={pageIndex} options={pages} onChange={onPage} />
        )}
      </Row>
    </>
  );
}
