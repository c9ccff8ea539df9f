import { t } from '../../../i18n';
import { Checkbox, RadioGroup, Select } from '../../kit/fields';
import type { OverlaySettings } from './OverlayFields';
import type { Template } from './readTemplate';

interface TemplatePagesProps {
  template: Template;
  settings: Pick<OverlaySettings, 'pageByPage' | 'once'>;
  onPage(index: number): void;
  onChange(part: Partial<OverlaySettings>): void;
}

/** Which of its pages are laid; nothing to choose where there is one. */
export function TemplatePages({ template, settings, onPage, onChange }: TemplatePagesProps) {
  const { pageCount, pageIndex } = template;
  if (pageCount < 2) return null;
  const pages = Array.from({ length: pageCount }, (_, index) => ({
    value: index,
    label: t('Page {n}', { n: index + 1 }),
  }));
  return (
    <RadioGroup
      label={t('Page du modèle')}
      value={settings.pageByPage}
      options={[
        {
          value: false,
          label: t('Une page du modèle sur toutes les pages'),
          details: <Select label={t('Page du modèle')} value={pageIndex} options={pages} onChange={onPage} />,
        },
        {
          value: true,
          label: t('Page à page (page 1 sur page 1, 2 sur 2…)'),
          details: (
            <Checkbox
              label={t('Répéter la dernière page du modèle sur les pages suivantes')}
              title={t('Décoché : les pages du document au-delà de celles du modèle ne reçoivent rien.')}
              checked={!settings.once}
              onChange={repeats => onChange({ once: !repeats })}
            />
          ),
        },
      ]}
      onChange={pageByPage => onChange({ pageByPage })}
    />
  );
}
