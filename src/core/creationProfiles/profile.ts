import type { HeaderFooterSettings } from '../decorations/headerFooter';
import type { WatermarkSettings } from '../decorations/watermark';
import type { OcrLanguage } from '../ocr/ocrChoice';
import type { Permissions } from '../pdf/encryption/permissions';
import type { Algorithm, Scope } from '../protection/security';
import type { OptimizeLevel } from '../reduction/levels';

/** What the user is told of it. It is applied from the form that only the core can read. */
export interface ProfileSecurity {
  algorithm: Algorithm;
  permissions: Permissions;
  /** "all" when absent. */
  scope?: Scope;
  /** The protected form of the password, which holds the whole protection; empty where this password wasn't given. */
  userPasswordEnc: string;
  /** The protected form of the owner's password. */
  ownerPasswordEnc: string;
}

/** How the PDFs that the program creates are finished. */
export interface CreationProfile {
  id: string;
  name: string;
  builtin: boolean;

  /** The resolution of pictures, unless `compression` is there. */
  images: 'keep' | 'screen' | 'balanced' | 'print';
  compression?: OptimizeLevel | null;
  ocr?: OcrLanguage | null;
  mrc?: boolean;

  /** "{nom}" stands for the file's name. Of these texts, an empty one changes nothing. */
  title?: string;
  author: string;
  subject: string;
  /** Separated by commas. */
  keywords: string;
  custom: readonly { name: string; value: string }[];
  layout: '' | 'single' | 'continuous' | 'twoPages';
  panel: '' | 'none' | 'bookmarks' | 'thumbnails' | 'fullscreen';
  zoom: '' | 'page' | 'width';
  /** A text across each page. */
  watermark: string;
  watermarkFull?: WatermarkSettings | null;
  headerFooter?: HeaderFooterSettings | null;

  tagged: boolean;
  pdfua?: boolean;
  embedFonts?: boolean;
  grayscale?: boolean;
  /** For the header of the file. */
  version: '1.4' | '1.5' | '1.6' | '1.7' | '2.0';
  security?: ProfileSecurity | null;
  web?: boolean;
}
