import { whatIsMissing, whatItWas } from '../../batch/building/whatIsMissing';
import type { BuildResult } from '../../build/build';
import { t } from '../../i18n';
import type { ImageCodec } from '../../pictures/imageCodec';
import { isProtected } from '../../protection/security';
import { lossesOf } from '../../standards/reports/pdfaReport';
import type { PrintProfile } from '../printProfile';

const MOST_POINTS = 3;

/** Where the PDF of a print differs from what its profile asks for: a sentence each, for a small window or a notification. */
export function whatWasNotDone(built: BuildResult, profile: PrintProfile, codec: ImageCodec | undefined): string[] {
  const { pdfa, standard } = built;
  const norm = standard ? 'PDF/X' : 'PDF/A';
  const fonts = pdfa?.nonEmbeddedFonts ?? [];
  const points = pdfa?.remaining ?? standard?.issues ?? [];
  return [
    profile.dpi && !codec && t('Résolution des images non appliquée ici.'),
    standard &&
      t('PDF/X-4 de base : à faire vérifier par l’imprimeur (contrôle préalable) pour un travail professionnel.'),
    fonts.length && t('{norm} : polices non incorporées ({join}).', { norm, join: fonts.join(', ') }),
    // Notes follow each other as sentences, and not all of these end as one.
    ...points.slice(0, MOST_POINTS).map(point => `${norm} — ${point.replace(/\.?$/, '.')}`),
    ...(pdfa ? lossesOf(pdfa) : []),
    (pdfa || standard) &&
      isProtected(profile.security) &&
      t('{norm} : la protection par mot de passe est interdite, elle n’a pas été appliquée.', { norm }),
    ...whatWasLost(built),
  ].flatMap(text => text || []);
}

/** What a build could not write. */
export const whatWasLost = (built: BuildResult) =>
  [...whatItWas(built, { isPart: true }), ...whatIsMissing(built)].map(
    text => `${text.charAt(0).toUpperCase()}${text.slice(1)}.`,
  );
