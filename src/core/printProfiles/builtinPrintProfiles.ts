import { DEFAULT_HEADER_FOOTER, EMPTY_BAND } from '../decorations/headerFooter';
import { t } from '../i18n';
import { DEFAULT_PROFILE, type PrintProfile } from './printProfile';

/**
 * The profiles that everybody begins with, in the language of the moment. They can be changed and deleted like any
 * other.
 */
export const builtinPrintProfiles = (): PrintProfile[] => [
  { ...DEFAULT_PROFILE },
  {
    ...DEFAULT_PROFILE,
    id: 'facture',
    name: t('Facture'),
    page: { size: 'A4', orientation: 'portrait' },
    standard: 'pdfa',
    info: { ...DEFAULT_PROFILE.info, subject: 'Facture' },
    output: { ...DEFAULT_PROFILE.output, fileName: 'Facture {date} {nom}' },
  },
  {
    ...DEFAULT_PROFILE,
    id: 'rapport',
    name: t('Rapport'),
    page: { size: 'A4', orientation: 'auto' },
    headerFooter: {
      ...DEFAULT_HEADER_FOOTER,
      header: { ...EMPTY_BAND, right: '{date}' },
      bates: { ...DEFAULT_HEADER_FOOTER.bates, prefix: '' },
    },
    info: { ...DEFAULT_PROFILE.info, subject: 'Rapport' },
    output: { ...DEFAULT_PROFILE.output, fileName: 'Rapport {date} {nom}' },
  },
  {
    ...DEFAULT_PROFILE,
    id: 'plan',
    name: t('Plan'),
    page: { size: 'A3', orientation: 'landscape' },
    dpi: 600,
    info: { ...DEFAULT_PROFILE.info, subject: 'Plan' },
    output: { ...DEFAULT_PROFILE.output, fileName: 'Plan {nom}' },
  },
];
