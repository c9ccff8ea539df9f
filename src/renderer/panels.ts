import { t } from './i18n';
import type { IconName } from './icons/Icon';

export interface PanelInfo {
  label: string;
  icon: IconName;
  /** For its tooltip, in French. */
  shortcut?: string;
}

/** The side panels and three tools, in the order of the rail. */
const ITEMS = {
  hand: { label: t('Main'), icon: 'hand' },
  select: { label: t('Sélectionner'), icon: 'select', shortcut: 'Échap' },
  pages: { label: t('Pages'), icon: 'pages', shortcut: 'F4' },
  bookmarks: { label: t('Signets'), icon: 'bookmarks', shortcut: 'Ctrl+Maj+B' },
  destinations: { label: t('Destinations nommées'), icon: 'destinations' },
  layers: { label: t('Calques'), icon: 'layers' },
  search: { label: t('Rechercher'), icon: 'find', shortcut: 'Ctrl+F' },
  compare: { label: t('Comparer avec une autre version'), icon: 'compare' },
  attachments: { label: t('Pièces jointes'), icon: 'attach' },
  comments: { label: t('Commentaires'), icon: 'comments' },
  stamps: { label: t('Tampons'), icon: 'stamp' },
  clipart: { label: t('ClipArt'), icon: 'insertImage' },
  readingOrder: { label: t('Ordre de lecture'), icon: 'accessibilityCheck' },
  highlight: { label: t('Surligner'), icon: 'highlight' },
  fields: { label: t('Champs du formulaire'), icon: 'editFields' },
  watermarks: { label: t('Mes filigranes'), icon: 'watermark' },
  signatures: { label: t('Signatures numériques'), icon: 'signature' },
  signPlans: { label: t('Signature et certification (plans de signature)'), icon: 'certificate' },
  protection: { label: t('Protection du document'), icon: 'protect' },
  envelopes: { label: t('Enveloppes sécurisées'), icon: 'sendMail' },
  tags: { label: t('Balises (structure lue par les lecteurs d’écran)'), icon: 'tagDocument' },
} satisfies Record<string, PanelInfo>;

export type RailId = keyof typeof ITEMS;
type RailTool = 'hand' | 'select' | 'highlight';
export type PanelId = Exclude<RailId, RailTool>;

export const RAIL_ITEMS: Readonly<Record<RailId, PanelInfo>> = ITEMS;
export const PANELS: Readonly<Record<PanelId, PanelInfo>> = ITEMS;

export const isRailTool = (id: RailId): id is RailTool => id === 'hand' || id === 'select' || id === 'highlight';
