import { t } from './i18n';
import type { IconName } from './icons/Icon';

export interface PanelInfo {
  label: string;
  icon: IconName;
}

/** The side panels, in the order of the rail. */
export const PANELS = {
  pages: { label: t('Pages'), icon: 'pages' },
  bookmarks: { label: t('Signets'), icon: 'bookmarks' },
  destinations: { label: t('Destinations nommées'), icon: 'destinations' },
  layers: { label: t('Calques'), icon: 'layers' },
  search: { label: t('Rechercher'), icon: 'find' },
  compare: { label: t('Comparer avec une autre version'), icon: 'compare' },
  attachments: { label: t('Pièces jointes'), icon: 'attach' },
  comments: { label: t('Commentaires'), icon: 'comments' },
  stamps: { label: t('Tampons'), icon: 'stamp' },
  clipart: { label: t('ClipArt'), icon: 'insertImage' },
  readingOrder: { label: t('Ordre de lecture'), icon: 'accessibilityCheck' },
  fields: { label: t('Champs du formulaire'), icon: 'editFields' },
  watermarks: { label: t('Mes filigranes'), icon: 'watermark' },
  signatures: { label: t('Signatures numériques'), icon: 'signature' },
  signPlans: { label: t('Signature et certification (plans de signature)'), icon: 'certificate' },
  protection: { label: t('Protection du document'), icon: 'protect' },
  envelopes: { label: t('Enveloppes sécurisées'), icon: 'sendMail' },
  tags: { label: t('Balises (structure lue par les lecteurs d’écran)'), icon: 'tagDocument' },
} satisfies Record<string, PanelInfo>;

export type PanelId = keyof typeof PANELS;
