import type { CustomStamp } from '../comments/customStamp';
import type { HeaderFooterSettings } from '../decorations/headerFooter';
import type { WatermarkSettings } from '../decorations/watermark';
import type { Base64Image } from '../document/base64Image';
import { french, t } from '../i18n';
import type { Permissions } from '../pdf/encryption/permissions';

/** What becomes of a print that another program sends to the printer « Ostrel PDF ». Files keep it as JSON. */
export interface PrintProfile {
  id: string;
  name: string;
  /** As the default profile: the print window comes first. */
  ask: boolean;
  page: { size: PaperChoice; orientation: 'auto' | 'portrait' | 'landscape' };
  /** Pictures that are finer are reduced to it; 0 leaves them as they are. */
  dpi: 0 | 150 | 300 | 600;
  compress: boolean;
  standard: 'none' | 'pdfa' | 'pdfx';
  security: PrintSecurity | null;
  signature: PrintSignature | null;
  watermark: WatermarkSettings | null;
  headerFooter: HeaderFooterSettings | null;
  letterhead: { path: string; behind: boolean } | null;
  stamp: PrintStamp | null;
  logo: PrintLogo | null;
  /** Without a title, the name of the printed document is it. */
  info: { title: string; author: string; subject: string; keywords: string };
  /** An empty folder is that of the user's documents. */
  output: { folder: string; fileName: string; autoSave: boolean };
  after: {
    open: boolean;
    email: boolean;
    merge: { path: string; position: 'before' | 'after' } | null;
    cloud: 'none' | CloudService;
    cloudFolder: string;
  };
}

export type PaperChoice = keyof typeof PAPER_LABELS;
export type CloudService = 'onedrive' | 'dropbox';

/** With its passwords: it is never logged, and stored only in protected form. */
export interface PrintSecurity {
  userPassword: string;
  ownerPassword: string;
  permissions: Permissions;
  algorithm: 'AES-256' | 'AES-128';
}

export interface PrintSignature {
  certificate:
    | { kind: 'windows'; thumbprint: string; name: string }
    | { kind: 'file'; path: string; password: string; name: string };
  reason: string;
  location: string;
  timestamp: boolean;
}

export interface PrintStamp {
  preset: CustomStamp;
  placement: Placement;
  pages: 'first' | 'last' | 'all';
  author: string;
}

export interface PrintLogo {
  image: Base64Image;
  placement: Placement;
  /** In points. */
  width: number;
  pages: 'first' | 'all';
}

/** As the user chooses them, in this order. */
export const PLACEMENTS = {
  'top-left': french('En haut à gauche'),
  'top-center': french('En haut au centre'),
  'top-right': french('En haut à droite'),
  center: french('Au centre'),
  'bottom-left': french('En bas à gauche'),
  'bottom-center': french('En bas au centre'),
  'bottom-right': french('En bas à droite'),
};
export type Placement = keyof typeof PLACEMENTS;

export const PAPER_LABELS = {
  source: french('Celui de l’impression'),
  A3: 'A3',
  A4: 'A4',
  A5: 'A5',
  Letter: french('Lettre US'),
  Legal: french('Légal US'),
};

export const DEFAULT_PROFILE: Readonly<PrintProfile> = {
  id: 'standard',
  get name() {
    return t('Standard');
  },
  ask: true,
  page: { size: 'source', orientation: 'auto' },
  dpi: 0,
  compress: true,
  standard: 'none',
  security: null,
  signature: null,
  watermark: null,
  headerFooter: null,
  letterhead: null,
  stamp: null,
  logo: null,
  info: { title: '', author: '', subject: '', keywords: '' },
  output: { folder: '', fileName: '{nom}', autoSave: false },
  after: { open: true, email: false, merge: null, cloud: 'none', cloudFolder: '' },
};
