import { isRecord, lineOrNone, oneOf, readFields, textOrNone } from '../../shared/json';
import { completeHeaderFooter } from '../decorations/completeHeaderFooter';
import { validWatermark } from '../decorations/validWatermark';
import { ALL_PERMISSIONS, readPermissions } from '../pdf/encryption/permissions';
import { isAlgorithm } from '../protection/security';
import { OPTIMIZE_LEVELS } from '../reduction/levels';
import { BUILTIN_PROFILES } from './builtinProfiles';
import type { CreationProfile, ProfileSecurity } from './profile';

export const PDF_VERSIONS = ['1.4', '1.5', '1.6', '1.7', '2.0'] as const;

const LEVELS = OPTIMIZE_LEVELS.map(({ id }) => id);

/** A profile of the user's own, from the storage. What it lacks is as in « Standard ». Undefined for what is none. */
export function readProfile(stored: unknown): CreationProfile | undefined {
  if (!isRecord(stored)) return undefined;
  const [id, name] = [textOrNone(stored.id), lineOrNone(stored.name)];
  if (!id || !name || BUILTIN_PROFILES.some(profile => profile.id === id)) return undefined;
  const { compression, ocr, custom } = stored;
  const texts = readFields(stored, { title: '', author: '', subject: '', keywords: '', watermark: '' });
  const flags = readFields(stored, {
    tagged: false,
    pdfua: false,
    embedFonts: false,
    grayscale: false,
    mrc: false,
    web: false,
  });
  const words = readFields<Pick<CreationProfile, 'images' | 'layout' | 'panel' | 'zoom' | 'version'>>(
    stored,
    { images: 'keep', layout: '', panel: '', zoom: '', version: '1.7' },
    {
      images: oneOf(['keep', 'screen', 'balanced', 'print']),
      layout: oneOf(['', 'single', 'continuous', 'twoPages']),
      panel: oneOf(['', 'none', 'bookmarks', 'thumbnails', 'fullscreen']),
      zoom: oneOf(['', 'page', 'width']),
      version: oneOf(PDF_VERSIONS),
    },
  );
  return {
    id,
    name,
    builtin: false,
    ...words,
    ...texts,
    ...flags,
    compression: LEVELS.find(level => level === compression) ?? null,
    ocr: textOrNone(ocr) ?? null,
    custom: (Array.isArray(custom) ? custom : []).flatMap(field => {
      if (!isRecord(field) || typeof field.name !== 'string' || typeof field.value !== 'string') return [];
      return { name: field.name, value: field.value };
    }),
    watermarkFull: validWatermark(stored.watermarkFull) ?? null,
    headerFooter: completeHeaderFooter(stored.headerFooter) ?? null,
    security: stored.security ? readSecurity(stored.security) : null,
  };
}

/** A damaged one stays a protection, though without passwords: it then fails, and no PDF is left open. */
function readSecurity(stored: unknown): ProfileSecurity {
  const { algorithm, permissions, scope, userPasswordEnc, ownerPasswordEnc } = isRecord(stored) ? stored : {};
  return {
    algorithm: isAlgorithm(algorithm) ? algorithm : 'AES-256',
    permissions: readPermissions(permissions) ?? ALL_PERMISSIONS,
    ...((scope === 'allButMetadata' || scope === 'attachments') && { scope }),
    userPasswordEnc: textOrNone(userPasswordEnc) ?? '',
    ownerPasswordEnc: textOrNone(ownerPasswordEnc) ?? '',
  };
}
