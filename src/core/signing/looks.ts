import type { SignatureLookOptions } from './request';

/** What a user's visible signatures show, under a name. */
export interface SignatureLook {
  id: string;
  name: string;
  look: SignatureLookOptions;
  /** Drawn faintly behind, as PNG in base64. */
  logo?: string;
}

/** A picture of a handwritten signature, as PNG. */
export interface HandwrittenSignature {
  id: string;
  label: string;
  base64: string;
  /** In pixels. */
  width: number;
  height: number;
  /** At most one. */
  default?: boolean;
}
