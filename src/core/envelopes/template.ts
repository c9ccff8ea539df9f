/** How the cover of an envelope looks, what is to be filled in on it, and which plans are proposed with it. */
export interface EnvelopeTemplate {
  id: string;
  name: string;
  description: string;
  /** It came with the program, and is never stored. */
  builtin?: boolean;
  /** "#0d182c". */
  color: string;
  /** The labels of what is to be filled in. */
  fields: readonly string[];
  /** In base 64. */
  background?: { kind: 'pdf' | 'png' | 'jpg'; data: string };
  textTop?: number;
  protectionPlanId?: string;
  signaturePlanId?: string;
}

export const BUILTIN_ENVELOPES: readonly EnvelopeTemplate[] = [];

/** From the storage or a settings file, which come from anywhere. Undefined for what is no template. */
export function readEnvelopeTemplate(_stored: unknown): EnvelopeTemplate | undefined {
  throw new Error('not there yet');
}
