/*
 * Puts the options of an operation into one short line, and holds the label of each operation
 * under the same ids. `summaryOf` is the way in: it hands each option to the function that can
 * describe it, some from the core and some defined here. The ones here collect their facts as a
 * list and leave it to `joined` to drop those that don't apply.
 */
import { describeInsert } from '../../../../core/batch/insertPages';
import { describeStamp } from '../../../../core/batch/stamp';
import type { SanitizeOptions } from '../../../../core/cleaning/sanitizing';
import { batesNumber, hasBates } from '../../../../core/decorations/bates';
import type { HeaderFooterSettings } from '../../../../core/decorations/headerFooter';
import type { Overlay } from '../../../../core/decorations/overlays';
import type { DocumentSecurity } from '../../../../core/protection/security';
import { lang, t } from '../../../i18n';
import { SANITIZE_CHOICES } from '../../cleaning/sanitizeChoices';
import { headerFooterSummary, watermarkSummary } from '../../decorations/summaries';
import type { OptionId, Options } from './OptionDialog';

/**
 * Typed by OptionId, so an operation with a dialog can't be added without a label. The texts are
 * translated once, when the module loads.
 */
export const OPTION_LABELS: Readonly<Record<OptionId, string>> = {
  insertPages: t('Insérer des pages (page de garde, annexe)'),
  headerFooter: t('En-tête et pied de page, numérotation Bates'),
  watermark: t('Filigrane'),
  overlay: t('Papier à en-tête (superposition)'),
  stamp: t('Apposer un tampon'),
  sanitize: t('Nettoyer le document'),
  security: t('Protéger par mot de passe (AES-256)'),
  signature: t('Signer numériquement (en dernier)'),
};

/**
 * Lets callers write `condition && text` for each part: ['a', false, 'b'] gives "a, b", and a list
 * with nothing in it gives an empty string.
 */
const joined = (parts: readonly (string | false | undefined)[], separator = ', ') =>
  parts.filter(Boolean).join(separator);

/** The first number comes first: it is that of the files which are left after a run. */
function bandsSummary(settings: HeaderFooterSettings) {
  // Decides the first and last parts together. Without Bates numbers only the middle one is left,
  // and « vide » stands in when the bands have no summary, so the line is never blank.
  const isNumbered = hasBates(settings);
  return joined(
    [
      isNumbered && `${batesNumber(settings.bates, 1)}…`,
      headerFooterSummary(settings) || t('vide'),
      isNumbered && t('numérotation Bates continue d’un fichier à l’autre'),
    ],
    ' — ',
  );
}

/**
 * A file named lettre.pdf, put behind the content page by page, gives « lettre.pdf — derrière le
 * contenu, page à page ».
 */
const overlaySummary = ({ name, behind, pageByPage }: Overlay) =>
  joined([
    `${name} — ${behind ? t('derrière le contenu') : t('par-dessus le contenu')}`,
    pageByPage && t('page à page'),
  ]);

/**
 * Follows the order of SANITIZE_CHOICES and adds the form fields last. For links, `allLinks`
 * replaces the usual label with « tous les liens ». `lowered` is defined further down, which works
 * because it is only called once the module has loaded.
 */
const sanitizeSummary = (options: SanitizeOptions) =>
  joined([
    ...SANITIZE_CHOICES.map(
      ({ key, label }) => options[key] && (key === 'links' && options.allLinks ? t('tous les liens') : lowered(label)),
    ),
    options.formFields && lowered(t('Champs de formulaire')),
  ]);

/** German nouns keep their capitals. */
const lowered = (label: string) => (lang === 'de' ? label : label.charAt(0).toLowerCase() + label.slice(1));

/** Never with a password. */
const protectionInWords = ({ userPassword, permissions }: DocumentSecurity) =>
  joined([
    userPassword && t('mot de passe d’ouverture'),
    Object.values(permissions).includes(false) && t('droits restreints'),
  ]);

/** In a line, how it is set. */
export function summaryOf(id: OptionId, options: Options): string {
  const { insertPages, headerFooter, watermark, overlay, stamp, sanitize, security, signature } = options;
  // Each call works out the whole record and then reads one entry. An option that isn't set stays
  // null here and becomes an empty string on return. The Record type asks for a line for each new
  // OptionId.
  const summaries: Record<OptionId, string | null> = {
    insertPages: insertPages && describeInsert(insertPages),
    headerFooter: headerFooter && bandsSummary(headerFooter),
    watermark: watermark && watermarkSummary(watermark),
    overlay: overlay && overlaySummary(overlay),
    stamp: stamp && describeStamp(stamp),
    sanitize: sanitize && sanitizeSummary(sanitize),
    security: security && protectionInWords(security),
    signature: signature && t('motif : {reason}', { reason: signature.reason || '—' }),
  };
  return summaries[id] ?? '';
}
