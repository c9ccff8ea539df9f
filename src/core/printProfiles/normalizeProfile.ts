import { isRecord, oneOf, readFields, textOrNone } from '../../shared/json';
import { checkedStamps } from '../comments/checkStamp';
import { completeHeaderFooter } from '../decorations/completeHeaderFooter';
import { validImage, validWatermark } from '../decorations/validWatermark';
import { text } from '../document/soundValues';
import { t } from '../i18n';
import { finerRights, type Permissions } from '../pdf/encryption/permissions';
import {
  DEFAULT_PROFILE,
  PAPER_LABELS,
  PLACEMENTS,
  type PrintLogo,
  type PrintProfile,
  type PrintSecurity,
  type PrintSignature,
  type PrintStamp,
} from './printProfile';

/** A complete profile, whatever a file or a page gives for one. What is missing or damaged is as in « Standard ». */
export function normalizeProfile(value: unknown): PrintProfile {
  const given = isRecord(value) ? value : {};
  const usual = DEFAULT_PROFILE;
  const { watermark, headerFooter, letterhead, output } = given;
  const after = isRecord(given.after) ? given.after : {};
  const { merge } = after;
  const { folder, fileName, autoSave } = readFields(output, usual.output);
  return {
    id: text(given.id) || usual.id,
    name: typeof given.name === 'string' ? given.name.trim() || t('Profil sans nom') : usual.name,
    ...readFields(given, { ask: usual.ask }),
    page: readFields(given.page, usual.page, {
      size: oneOf(Object.keys(PAPER_LABELS)),
      orientation: oneOf(['auto', 'portrait', 'landscape']),
    }),
    ...readFields(
      given,
      { dpi: usual.dpi, compress: usual.compress, standard: usual.standard },
      { dpi: oneOf([0, 150, 300, 600]), standard: oneOf(['none', 'pdfa', 'pdfx']) },
    ),
    security: readSecurity(given.security),
    signature: readSignature(given.signature),
    watermark: validWatermark(watermark) ?? null,
    headerFooter: completeHeaderFooter(headerFooter) ?? null,
    letterhead:
      isRecord(letterhead) && textOrNone(letterhead.path) ? readFields(letterhead, { path: '', behind: true }) : null,
    stamp: readStamp(given.stamp),
    logo: readLogo(given.logo),
    info: readFields(given.info, usual.info),
    output: { folder, fileName: fileName.trim() || usual.output.fileName, autoSave },
    after: {
      ...readFields(after, { open: usual.after.open, email: usual.after.email }),
      merge:
        isRecord(merge) && textOrNone(merge.path)
          ? { path: text(merge.path), position: merge.position === 'before' ? 'before' : 'after' }
          : null,
      ...readFields(
        after,
        { cloud: usual.after.cloud, cloudFolder: '' },
        { cloud: oneOf(['none', 'onedrive', 'dropbox']) },
      ),
    },
  };
}

function readSecurity(given: unknown): PrintSecurity | null {
  if (!isRecord(given) || !isRecord(given.permissions)) return null;
  return {
    ...readFields(given, { userPassword: '', ownerPassword: '' }),
    permissions: readRights(given.permissions),
    algorithm: given.algorithm === 'AES-128' ? 'AES-128' : 'AES-256',
  };
}

/** All but what is denied. */
const readRights = (given: Record<string, unknown>): Permissions => ({
  printing: given.printing !== false,
  copying: given.copying !== false,
  modifying: given.modifying !== false,
  annotating: given.annotating !== false,
  fillingForms: given.fillingForms !== false,
  ...finerRights(given),
});

function readSignature(given: unknown): PrintSignature | null {
  const certificate = isRecord(given) && readCertificate(given.certificate);
  return certificate ? { certificate, ...readFields(given, { reason: '', location: '', timestamp: false }) } : null;
}

function readCertificate(given: unknown): PrintSignature['certificate'] | undefined {
  if (!isRecord(given)) return undefined;
  if (given.kind === 'windows') {
    const certificate = readFields(given, { thumbprint: '', name: '' });
    return certificate.thumbprint ? { kind: 'windows', ...certificate } : undefined;
  }
  const file = readFields(given, { path: '', password: '', name: '' });
  return file.path ? { kind: 'file', ...file } : undefined;
}

const isPlacement = oneOf(Object.keys(PLACEMENTS));

function readStamp(given: unknown): PrintStamp | null {
  if (!isRecord(given)) return null;
  const [preset] = checkedStamps([isRecord(given.preset) && { id: 'tampon', ...given.preset }]);
  if (!preset) return null;
  const usual: Omit<PrintStamp, 'preset'> = { placement: 'top-right', pages: 'first', author: '' };
  return {
    preset,
    ...readFields(given, usual, { placement: isPlacement, pages: oneOf(['first', 'last', 'all']) }),
  };
}

const WIDEST_LOGO = 600;

function readLogo(given: unknown): PrintLogo | null {
  const image = isRecord(given) && validImage(given.image);
  if (!image) return null;
  const usual: Omit<PrintLogo, 'image'> = { placement: 'top-left', width: 100, pages: 'all' };
  const logo = readFields(given, usual, {
    placement: isPlacement,
    width: width => (width as number) > 4,
    pages: oneOf(['first', 'all']),
  });
  return { image, ...logo, width: Math.min(logo.width, WIDEST_LOGO) };
}
