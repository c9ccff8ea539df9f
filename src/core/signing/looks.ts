import { compact } from '../../shared/compact';
import { isRecord, lineOrNone, readFields, textOrNone } from '../../shared/json';
import { latin1Bytes } from '../pdf/strings';
import { DEFAULT_SIGNATURE_LOOK, type SignatureLookOptions, type SignatureLookRequest } from './request';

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

/** From the storage. Undefined for what is no signature. */
export function readHandwritten(stored: unknown): HandwrittenSignature | undefined {
  if (!isRecord(stored)) return undefined;
  const [id, base64] = [textOrNone(stored.id), textOrNone(stored.base64)];
  const { width, height } = readFields(stored, { width: 0, height: 0 });
  // Each PNG file begins so.
  if (!id || !base64?.startsWith('iVBORw0KGgo') || width <= 0 || height <= 0) return undefined;
  const label = textOrNone(stored.label) ?? '';
  return { id, label, base64, width, height, ...(stored.default === true && { default: true }) };
}

/** From the storage or a settings file. Undefined for what is no look. */
export function readLook(stored: unknown): SignatureLook | undefined {
  if (!isRecord(stored)) return undefined;
  const [id, name] = [textOrNone(stored.id), lineOrNone(stored.name)];
  if (!id || !name) return undefined;
  const rtl = isRecord(stored.look) && stored.look.rtl === true;
  const look = { ...readFields(stored.look, DEFAULT_SIGNATURE_LOOK), ...(rtl && { rtl }) };
  return compact({ id, name, look, logo: textOrNone(stored.logo) });
}

/** As a signature request takes it. */
export function lookForRequest(named: SignatureLook | undefined): SignatureLookRequest | undefined {
  if (!named) return undefined;
  return compact({ ...named.look, logo: named.logo === undefined ? undefined : latin1Bytes(atob(named.logo)) });
}
