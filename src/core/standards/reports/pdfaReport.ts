// What the user reads of a copy for the archive.
import { escapeXml } from '../../../shared/xml';
import { coreLocale, t } from '../../i18n';
import type { PdfALevel } from '../../metadata/standard';
import type { PdfAExportReport } from '../copies/archiveCopy';

/** What the document had, and the copy has no more. */
export const lossesOf = ({ attachmentsRemoved, hiddenRemoved }: PdfAExportReport): string[] =>
  [
    attachmentsRemoved && t('{attachmentsRemoved} pièce(s) jointe(s) retirée(s) de la copie.', { attachmentsRemoved }),
    hiddenRemoved &&
      t(
        '{hiddenRemoved} {hiddenRemoved|commentaire ou champ retiré de la copie : masqué|commentaires ou champs retirés de la copie : masqués}, ou d’un type interdit en PDF/A (son, vidéo, 3D…).',
        { hiddenRemoved },
      ),
  ].filter(text => !!text) as string[];

/** What the copy has changed to keep to its level. */
export function adaptationsOf(report: PdfAExportReport): string[] {
  const { scriptsRemoved, transparenciesRemoved, layersRemoved, fontsEmbedded } = report;
  const { cmykImages, cmykContent } = report;
  const what = [
    cmykImages && t('{cmykImages} image(s)', { cmykImages }),
    cmykContent && t('couleurs du texte et des dessins'),
  ].filter(Boolean);
  return [
    scriptsRemoved && t('{scriptsRemoved} script(s) retiré(s) (interdits en PDF/A).', { scriptsRemoved }),
    ...lossesOf(report),
    transparenciesRemoved &&
      t(
        '{transparenciesRemoved} {transparenciesRemoved|transparence remplacée|transparences remplacées} par des couleurs pleines : PDF/A-1 ne {transparenciesRemoved|l’|les }admet pas.',
        { transparenciesRemoved },
      ),
    layersRemoved &&
      t(
        '{layersRemoved} {layersRemoved|calque retiré (PDF/A-1) : ce qu’il montrait reste affiché, ce qu’il cachait|calques retirés (PDF/A-1) : ce qu’ils montraient reste affiché, ce qu’ils cachaient} n’est pas dans la copie.',
        { layersRemoved },
      ),
    report.protectionRemoved && t('Copie sans mot de passe : un PDF/A ne peut pas être protégé.'),
    fontsEmbedded.length > 0 &&
      t('Polices du document d’origine incorporées depuis ce poste : {join}.', { join: fontsEmbedded.join(', ') }),
    what.length > 0 &&
      t('Couleurs d’impression (CMJN) : {what} rattachées à un profil CMJN incorporé (aspect inchangé).', {
        what: what.join(t(' et ')),
      }),
  ].filter(text => !!text) as string[];
}

/** What somebody has to know before he throws the original away. */
export const keptInOriginal = ({ signaturesRemoved: count }: PdfAExportReport): string[] =>
  count
    ? [
        t(
          'Les signatures numériques du document ({count}) ne sont pas dans la copie : gardez l’original, où elles restent valables.',
          { count },
        ),
      ]
    : [];

/** In what the copy doesn't keep to its level, and what can be done about it. */
export function pointsToVerify(report: PdfAExportReport): string[] {
  const { level, nonEmbeddedFonts, unicodeMissing, jpxImages, annotationsWithoutAppearance } = report;
  const points = [
    nonEmbeddedFonts.length > 0 &&
      t('Polices non incorporées dans le document d’origine : {join}. ', { join: nonEmbeddedFonts.join(', ') }) +
        t(
          'Absentes de ce poste, ou de largeurs différentes : le fichier n’est pas entièrement conforme. Pour y remédier : convertir le document d’origine depuis son logiciel avec les polices incorporées, ou passer par « PDF avec recherche » (pages en image et texte reconnu).',
        ),
    unicodeMissing.length > 0 &&
      t(
        'Polices sans correspondance Unicode : {join}. Le niveau {level} exige un texte restituable ; choisissez le niveau {x}, ou reconnaissez le texte (OCR).',
        { join: unicodeMissing.join(', '), level, x: level.startsWith('4') ? '4' : `${level[0]}b` },
      ),
    jpxImages &&
      t(
        '{jpxImages} image(s) JPEG 2000 : non admises en PDF/A-1. Choisissez PDF/A-2, ou réduisez la taille du document d’origine (images recompressées en JPEG) avant la copie.',
        { jpxImages },
      ),
    annotationsWithoutAppearance &&
      t('{annotationsWithoutAppearance} commentaire(s) d’un autre logiciel sans apparence : non conformes.', {
        annotationsWithoutAppearance,
      }),
  ];
  return [...points.filter(text => !!text), ...report.remaining] as string[];
}

const list = (items: readonly string[]) => `<ul>${items.map(item => `<li>${escapeXml(item)}</li>`).join('')}</ul>`;

const STYLE = `body { max-width: 48em; margin: 2em auto; padding: 0 1em; font: 1em/1.5 "Segoe UI", Arial, sans-serif; overflow-wrap: anywhere }
.ok { color: #1a6b1a }
.pb { color: #8b0000 }`;

/** The report as a page that can be kept beside the copy. */
export function pdfaReportHtml(
  location: string,
  level: PdfALevel,
  adaptations: readonly string[],
  points: readonly string[],
  date = new Date(),
): string {
  const title = escapeXml(t('Copie PDF/A-{level}', { level }));
  const created = date.toLocaleString(coreLocale(), { dateStyle: 'long', timeStyle: 'short' });
  return [
    `<!DOCTYPE html><html lang="${coreLocale().slice(0, 2)}"><head><meta charset="utf-8">`,
    `<title>${title} — ${escapeXml(t('compte rendu'))}</title>`,
    `<style>${STYLE}</style>`,
    '</head><body>',
    `<h1>${title}</h1>`,
    `<p>${escapeXml(location)}<br>${escapeXml(t('Créée le {date} par Ostrel PDF.', { date: created }))}</p>`,
    `<h2>${escapeXml(t('Adaptations'))}</h2>`,
    adaptations.length ? list(adaptations) : `<p>${escapeXml(t('Aucune.'))}</p>`,
    `<h2>${escapeXml(t('À vérifier'))}</h2>`,
    points.length
      ? `<div class="pb">${list(points)}</div>`
      : `<p class="ok">${escapeXml(t('Aucun problème détecté.'))}</p>`,
    '</body></html>',
  ].join('\n');
}
