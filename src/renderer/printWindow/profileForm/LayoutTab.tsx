import { headerFooterSummary, watermarkSummary } from '../../components/decorations/summaries';
import { Section } from '../../components/kit/dialogs/Section';
import { t, ts } from '../../i18n';
import { DialogSection } from './DialogSection';
import type { AskingPartProps } from './formPart';
import { fromTab } from './fromTab';
import { LetterheadFields } from './LetterheadFields';
import { LogoFields } from './LogoFields';
import { StampFields } from './StampFields';

const WatermarkDialog = fromTab(
  async () => (await import('../../components/decorations/watermark/WatermarkDialog')).WatermarkDialog,
);
const HeaderFooterDialog = fromTab(
  async () => (await import('../../components/decorations/headerFooter/HeaderFooterDialog')).HeaderFooterDialog,
);

/** What comes on the pages. */
export function LayoutTab(part: AskingPartProps) {
  const { profile, change } = part;
  const { watermark, headerFooter } = profile;
  return (
    <>
      <DialogSection
        icon="text"
        title={t('Filigrane')}
        value={watermark}
        summary={
          !watermark
            ? ts('Aucun', 'Aucun (filigrane)')
            : watermark.kind === 'image'
              ? t('Image')
              : watermarkSummary(watermark)
        }
        Dialog={WatermarkDialog}
        onChange={watermark => change({ watermark })}
      />
      <DialogSection
        icon="layout"
        title={t('En-tête et pied de page')}
        value={headerFooter}
        summary={headerFooter ? headerFooterSummary(headerFooter) || t('Vide') : ts('Aucun', 'Aucun (en-tête)')}
        Dialog={HeaderFooterDialog}
        onChange={headerFooter => change({ headerFooter })}
      >
        <p className="hint">{t('Numéro de page, nombre de pages, date, heure, titre.')}</p>
      </DialogSection>
      <Section icon="image" title={t('Logo')}>
        <LogoFields {...part} />
      </Section>
      <Section icon="page" title={t('Papier à en-tête')}>
        <LetterheadFields {...part} />
      </Section>
      <Section icon="stamp" title={t('Tampon')}>
        <StampFields {...part} />
      </Section>
    </>
  );
}
