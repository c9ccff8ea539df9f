import { t } from '../../i18n';

/** Those offered for a document, by their codes. */
export const LANGUAGES = [
  { value: '', label: t('Non précisée') },
  { value: 'fr-FR', label: t('Français') },
  { value: 'en-GB', label: t('Anglais (Royaume-Uni)') },
  { value: 'en-US', label: t('Anglais (États-Unis)') },
  { value: 'de-DE', label: t('Allemand') },
  { value: 'es-ES', label: t('Espagnol') },
  { value: 'it-IT', label: t('Italien') },
  { value: 'pt-PT', label: t('Portugais') },
  { value: 'nl-NL', label: t('Néerlandais') },
  { value: 'br', label: t('Breton') },
  { value: 'oc', label: t('Occitan') },
  { value: 'eu', label: t('Basque') },
  { value: 'co', label: t('Corse') },
  { value: 'ar', label: t('Arabe') },
];
