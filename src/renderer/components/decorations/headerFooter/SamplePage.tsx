/*
 * Shows the texts of the draft on an invented page, for settings that are edited without a
 * document. `bandsFor` picks the texts for the page, and `formatTemplate` fills their tokens from
 * a made-up context. The slider chooses the page, and another section starts at its own first
 * page.
 */
import { useState } from 'react';
import type { HeaderFooterDraft } from '../../../../core/decorations/draft/draft';
import { sectionPages } from '../../../../core/decorations/draft/sections';
import type { BandTexts } from '../../../../core/decorations/headerFooter';
import { inRange } from '../../../../core/decorations/pageRange';
import { bandsFor } from '../../../../core/decorations/sections';
import { formatTemplate } from '../../../../core/decorations/templates';
import { hexOf } from '../../../../core/geometry/color';
import { t } from '../../../i18n';
import { PageSlider } from '../../kit/controls/PageSlider';

/**
 * Screen fonts for the font names of the settings; an absent font counts as helvetica.
 */
const FONTS = { helvetica: 'Arial, sans-serif', times: 'Times New Roman, serif', courier: 'Courier New, monospace' };

/** What a page will say, in letters that can be read; their size and the margins are not those of the file. */
export function SamplePage({ draft: { settings, section } }: { draft: HeaderFooterDraft }) {
  // Page 0 means that none has been chosen yet, as pages count from 1.
  const [chosen, setChosen] = useState({ section, page: 0 });
  const { from } = sectionPages(settings, section);
  // At least 12 pages, and one more than the start of the section, so that its second page can be
  // seen too: a section from page 20 gives 21.
  const pages = Math.max(12, from + 1);
  // The limit matters when a section moves forward: with page 21 chosen, moving its start from 20
  // to 4 brings the count back to 12, and page 12 is shown.
  const page = chosen.section === section && chosen.page ? Math.min(chosen.page, pages) : from;
  const context = {
    page,
    pages,
    date: new Date(),
    created: new Date(2026, 0, 15),
    title: t('Titre du document'),
    author: t('Auteur'),
    subject: t('Objet du document'),
  };
  const { header, footer } = bandsFor(settings, page, pages);
  const band = ({ left, center, right }: BandTexts) => (
    <div
      className="sample-band"
      style={{
        color: hexOf(settings.color),
        fontFamily: FONTS[settings.font ?? 'helvetica'],
        fontWeight: settings.bold ? 700 : 400,
        fontStyle: settings.italic ? 'italic' : 'normal',
      }}
    >
      <span>{formatTemplate(left, settings, context)}</span>
      <span>{formatTemplate(center, settings, context)}</span>
      <span>{formatTemplate(right, settings, context)}</span>
    </div>
  );
  // The slider also reaches pages outside the range; they appear without header and footer.
  const isShown = inRange(settings.range, page);

  return (
    <section className="header-footer-sample" aria-label={t('Aperçu')}>
      <h3>{t('Aperçu')}</h3>
      <div className="sample-page">
        {isShown && band(header)}
        <p>{t('page {n}', { n: page })}</p>
        {isShown && band(footer)}
      </div>
      <PageSlider count={pages} page={page} onPage={page => setChosen({ section, page })} />
    </section>
  );
}
