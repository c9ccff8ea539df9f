import { byText } from '../../shared/byText';
import { convertLength, UNIT_SHORT, UNITS, type Unit } from '../geometry/lengths';
import { coreLocale, french, LOCALES, t } from '../i18n';
import type { SignaturePlan } from './plans';
import type { CertificationLevel } from './request';

/** What a certified document allows, in French. */
export const CERTIFY_TEXT: Readonly<Record<CertificationLevel, string>> = {
  1: french('Aucune modification'),
  2: french('Remplir les formulaires et signer'),
  3: french('Remplir les formulaires, signer et commenter'),
};

/** By name. */
export function planGroups(plans: readonly SignaturePlan[]) {
  const sorted = plans.toSorted((a, b) => byText(a.name, b.name));
  return { sign: sorted.filter(({ certify }) => !certify), certify: sorted.filter(({ certify }) => certify) };
}

/** As "6 × 3,2 cm": a digit less than where one measures. */
export function planSize(width: number, height: number, unit: Unit): string {
  const maximumFractionDigits = Math.max(0, UNITS[unit].decimals - 1);
  const shown = (points: number) =>
    convertLength(points, 'pt', unit).toLocaleString(coreLocale(), { maximumFractionDigits });
  return `${shown(width)} × ${shown(height)} ${UNIT_SHORT[unit]}`;
}

/** As it goes on after a colon. German keeps the capitals of its nouns. */
function permitted(level: CertificationLevel) {
  const text = t(CERTIFY_TEXT[level]);
  return coreLocale() === LOCALES.de ? text : text.toLowerCase();
}

/** A plan in a few lines. Without the name of its look it has the standard one. */
export function planSummary(plan: SignaturePlan, unit: Unit, lookName?: string): string[] {
  const { certify, visible, source, width, height, imageId } = plan;
  const [reason, location, contact] = [plan.reason.trim(), plan.location.trim(), plan.contact.trim()];
  return [
    certify ? t('Certification ; ensuite permis : {x}', { x: permitted(certify) }) : t('Signature d’approbation'),
    visible ? t('Visible sur la page, {size}', { size: planSize(width, height, unit) }) : t('Invisible'),
    source === 'windows'
      ? t('Certificat : clé USB, carte à puce ou certificat installé')
      : t('Certificat : fichier .pfx ou .p12, choisi au moment de signer'),
    reason && t('Motif : {x}', { x: reason }),
    location && t('Lieu : {x}', { x: location }),
    contact && t('Contact : {x}', { x: contact }),
    visible && t('Apparence : {x}', { x: lookName ?? t('Standard') }),
    visible && imageId && t('Avec la signature manuscrite'),
  ].filter(line => !!line) as string[];
}
