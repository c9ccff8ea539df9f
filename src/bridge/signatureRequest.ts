import { DEFAULT_SIGNATURE_LOOK, type SignaturePlace, type SignatureRequest } from '../core/signing/request';
import { compact } from '../shared/compact';
import { isRecord } from '../shared/json';

const bytesIn = (value: unknown) => (value instanceof Uint8Array && value.length ? value : undefined);
const textIn = (value: unknown) => (value == null ? undefined : String(value));

function placeIn(value: unknown): SignaturePlace | undefined {
  const { field, page, rect } = isRecord(value) ? value : {};
  if (typeof field === 'string') return { field };
  const [x1, y1, x2, y2] = Array.isArray(rect) ? rect.map(Number) : [];
  const isPlace = Number.isInteger(page) && [x1, y1, x2, y2].every(Number.isFinite);
  return isPlace ? { page: Number(page), rect: [x1 as number, y1 as number, x2 as number, y2 as number] } : undefined;
}

/** Of a look, the lines that it really names; of anything else nothing. */
function lookIn(value: unknown): SignatureRequest['look'] {
  if (!isRecord(value)) return undefined;
  const lines = [...Object.keys(DEFAULT_SIGNATURE_LOOK), 'rtl'].filter(key => typeof value[key] === 'boolean');
  return compact({ ...Object.fromEntries(lines.map(key => [key, value[key]])), logo: bytesIn(value.logo) });
}

/** What a page asks to have signed. */
export function readSignatureRequest(value: unknown): SignatureRequest {
  const asked = isRecord(value) ? value : {};
  const { certify } = asked;
  return compact({
    pdf: bytesIn(asked.pdf) ?? new Uint8Array(),
    windowsCertificate: textIn(asked.windowsCertificate),
    p12: bytesIn(asked.p12),
    password: textIn(asked.password),
    reason: textIn(asked.reason),
    location: textIn(asked.location),
    contact: textIn(asked.contact),
    visible: placeIn(asked.visible),
    image: bytesIn(asked.image),
    look: lookIn(asked.look),
    certify: certify === 1 || certify === 2 || certify === 3 ? certify : undefined,
    format: asked.format === 'cades' ? 'cades' : undefined,
    tsaUrl: textIn(asked.tsaUrl),
    tsaUser: textIn(asked.tsaUser),
    tsaSecret: textIn(asked.tsaSecret),
    ltv: asked.ltv === true ? true : undefined,
  });
}
