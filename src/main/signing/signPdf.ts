import { createHash } from 'node:crypto';
import { prepareSignature } from '../../core/signing/prepareSignature';
import type { SignatureRequest, SignatureResult } from '../../core/signing/request';
import { fillContents, signedPieces } from '../../core/signing/signatureDictionary';
import { joinBytes } from '../../shared/joinBytes';
import { t } from '../i18n';
import { isValidAt } from './certificates/certificate';
import { certificateInfo } from './certificates/certificateInfo';
import { cmsSignature } from './cms/cmsSignature';
import { signingIdentity } from './keys/signingIdentity';
import { addLtv } from './servers/longTermData';
import type { CoreServices } from './thread/coreServices';

/** For a signature without its certificates; a time stamp brings those of its authority. */
const ROOM = 8192;
const ROOM_FOR_TIMESTAMP = 24_576;

/** The core has made the server's password readable again. */
export interface UnlockedRequest extends SignatureRequest {
  tsaPassword?: string;
}

/**
 * Signs a document without rewriting it: all signatures that it has stay valid. A server that gives no time spoils
 * nothing; whatever else goes wrong leaves no result. What the document keeps is not in it.
 */
export async function signPdf(
  request: UnlockedRequest,
  core: CoreServices,
  parentWindow?: string,
): Promise<SignatureResult> {
  const identity = await signingIdentity(request, core, parentWindow);
  const { thumbprint, chain } = identity;
  const certificate = { ...certificateInfo(identity.certificate), ...(thumbprint && { thumbprint }) };
  const date = new Date();
  const { validFrom, validTo, name, email } = certificate;
  if (!isValidAt(certificate, date.getTime()))
    throw new Error(
      t('Certificat hors de sa période de validité ({slice} → {slice2}).', {
        slice: validFrom.slice(0, 10),
        slice2: validTo.slice(0, 10),
      }),
    );

  const url = request.tsaUrl?.trim();
  const reserved = (url ? ROOM_FOR_TIMESTAMP : ROOM) + chain.reduce((sum, { der }) => sum + der.length, 0);
  const prepared = await prepareSignature(request, { name, email, date, reserved });
  const hash = createHash('sha256');
  for (const piece of signedPieces(prepared)) hash.update(piece);
  const { der, timestamp, timestampError } = await cmsSignature({
    digest: hash.digest(),
    identity,
    date,
    format: request.format ?? 'pkcs7',
    timestampServer: url ? { url, username: request.tsaUser, password: request.tsaPassword } : undefined,
    room: reserved,
  });
  fillContents(prepared, der);
  const { file, update } = prepared;
  // A damaged file has been written anew.
  const kept = file === request.pdf ? file.length : 0;
  const result = { kept, certificate, timestamp, ...(timestampError !== undefined && { timestampError }) };
  if (!request.ltv) return { ...result, bytes: kept ? update : joinBytes([file, update]) };
  const proved = await addLtv(joinBytes([file, update]), chain, der);
  return { ...result, bytes: proved.bytes.slice(kept), ltv: proved.summary };
}
