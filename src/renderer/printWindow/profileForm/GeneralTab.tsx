import { PAPER_LABELS, type PrintProfile } from '../../../core/printProfiles/printProfile';
import { Checkbox, Field, optionsOf, Row, Select } from '../../components/kit/controls/fields';
import { translated } from '../../components/kit/controls/listOptions';
import { Section } from '../../components/kit/dialogs/Section';
import { t } from '../../i18n';
import type { PartProps } from './formPart';

const PAPERS = translated(PAPER_LABELS);
const ORIENTATIONS = optionsOf<PrintProfile['page']['orientation']>({
  auto: t('Automatique (selon chaque page)'),
  portrait: t('Portrait'),
  landscape: t('Paysage'),
});
const RESOLUTIONS = [
  { value: 0, label: t('Inchangée') },
  { value: 150, label: t('150 ppp (écran, e-mail)') },
  { value: 300, label: t('300 ppp (impression)') },
  { value: 600, label: t('600 ppp (plans, haute qualité)') },
] as const;
const STANDARDS = optionsOf<PrintProfile['standard']>({
  none: t('PDF standard'),
  pdfa: t('PDF/A-2b (archivage à long terme)'),
  pdfx: t('PDF/X-4 (impression professionnelle)'),
});

/** Paper, pictures and standard. */
export function GeneralTab({ profile: { page, dpi, compress, standard }, change }: PartProps) {
  return (
    <>
      <Section icon="layout" title={t('Format et orientation')}>
        <Row>
          <Field label={t('Format')}>
            <Select value={page.size} options={PAPERS} onChange={size => change({ page: { ...page, size } })} />
          </Field>
          <Field label={t('Orientation')}>
            <Select
              value={page.orientation}
              options={ORIENTATIONS}
              onChange={orientation => change({ page: { ...page, orientation } })}
            />
          </Field>
        </Row>
        <p className="hint">
          {t(
            'Une page d’une autre taille est réduite ou agrandie et centrée. En orientation imposée, les pages de sens contraire sont tournées automatiquement.',
          )}
        </p>
      </Section>
      <Section icon="image" title={t('Qualité et compression')}>
        <Field label={t('Résolution des images')}>
          <Select value={dpi} options={RESOLUTIONS} onChange={dpi => change({ dpi })} />
        </Field>
        <Checkbox
          label={t('Réduire la taille (compression sans perte du texte et des images)')}
          checked={compress}
          onChange={compress => change({ compress })}
        />
      </Section>
      <Section icon="badge" title={t('Norme du fichier')}>
        <Select
          aria-label={t('Norme du fichier')}
          value={standard}
          options={STANDARDS}
          onChange={standard => change({ standard })}
        />
        {standard === 'pdfx' && (
          <p className="hint">
            {t(
              'PDF/X-4 de base : polices incorporées, profil de sortie CMJN, couleurs RVB rattachées au sRGB. Faites-le vérifier par l’imprimeur.',
            )}
          </p>
        )}
      </Section>
    </>
  );
}
