import { storedAttachments } from '../../attachments/readAttachments';
import type { CheckResult } from '../../checker/checkResult';
import { countScripts } from '../../cleaning/removeScripts';
import { t } from '../../i18n';
import { declaredPdfA } from '../../metadata/declared';
import { pdfaPart } from '../../metadata/pdfaPart';
import { type CheckedLevel, PDFA_LEVELS, pdfaPartOf } from '../../metadata/standard';
import { dictsAt, nameAt, streamAt } from '../../pdf/objects';
import { findBroken } from '../findBroken';
import { dictsOf } from '../inspection/dicts';
import type { Inspection } from '../inspection/inspection';
import type { Finding } from '../rules/rule';
import type { ConformanceReport } from './conformance';
import { differsFrom, lineOf, otherLines, reportOn, result } from './reportLines';

const attachmentsOf = ({ doc }: Inspection) => storedAttachments(doc).length;
const hasOutputProfile = ({ doc }: Inspection) =>
  dictsAt(doc.catalog, 'OutputIntents').some(
    intent => nameAt(intent, 'S') === 'GTS_PDFA1' && streamAt(intent, 'DestOutputProfile'),
  );

/** Where colours without a profile are asked about, by the parts of PDF/A. */
const UNCALIBRATED = ['6.2.3.3', '6.2.4.3'];

/** An output profile would tell what such colours are: where there is none, that is what lacks. */
function faultsAt(seen: Inspection, level: CheckedLevel): Finding[] {
  const lacksProfile = !hasOutputProfile(seen);
  return findBroken(seen, `A-${level}`).map(finding => {
    const isOfProfile = lacksProfile && finding.line === 'colors' && UNCALIBRATED.includes(finding.clause);
    return isOfProfile ? { ...finding, line: 'outputIntent' } : finding;
  });
}

/**
 * From the highest of a part down to the one that asks least. Of PDF/A-4, that with files is for documents that have some,
 * and that for engineers for those that say so.
 */
const levelsOf = (part: number, hasAttachments: boolean, isForEngineers: boolean): CheckedLevel[] =>
  part === 4
    ? ['4', ...(hasAttachments ? ['4f' as const] : []), ...(isForEngineers ? ['4e' as const] : [])]
    : PDFA_LEVELS.filter(level => level.startsWith(`${part}`)).toReversed();

/** The highest level of PDF/A that a file keeps to, whatever it says that it is. */
export function checkConformance(seen: Inspection): ConformanceReport {
  const { doc } = seen;
  const declared = declaredPdfA(doc) ?? undefined;
  const count = attachmentsOf(seen);
  const declaredPart = pdfaPart(doc) ?? 0;
  const levels = levelsOf(declaredPart || (count ? 3 : 2), count > 0, declared === 'PDF/A-4e');
  const lowest = levels.at(-1) as CheckedLevel;
  const findings = faultsAt(seen, lowest);
  const sureFaults = (level: CheckedLevel) =>
    (level === lowest ? findings : faultsAt(seen, level)).filter(({ isDoubtful }) => !isDoubtful);
  const keepsTo = (level: CheckedLevel) => sureFaults(level).every(({ line }) => line === 'declared');
  const reached = keepsTo(lowest) ? levels.find(keepsTo) : undefined;
  const claimed = levels.find(level => declared === `PDF/A-${level}`);
  const isClaimTrue = !!claimed && sureFaults(claimed).length === 0;

  const results = [declaration(declared), ...commonLines(seen, findings)];
  const attachments = count > 0 && lineOf({ id: 'attachments', label: t('Pièces jointes'), kept: '' }, findings);
  if (attachments) {
    const isAllowed = declaredPart === 3;
    const detail = isAllowed
      ? t('{attachments} pièce(s) jointe(s), permises en PDF/A-3.', { attachments: count })
      : t('{attachments} pièce(s) jointe(s) : seul PDF/A-3 permet tout type de fichier joint.', { attachments: count });
    results.push(attachments.detail ? attachments : { ...attachments, status: isAllowed ? 'ok' : 'warning', detail });
  }
  if (declaredPart === 1) results.push(transparencyLine(findings));
  results.push(...lettersLines(seen, lowest, findings));
  results.push(...otherLines(results, findings));
  results.push(highestLine(reached && `PDF/A-${reached}`, declared, isClaimTrue));
  return { declared, highest: reached && `PDF/A-${reached}`, results };
}

function highestLine(highest: string | undefined, declared: string | undefined, isClaimTrue: boolean) {
  const label = t('Niveau le plus élevé atteint');
  if (!highest) {
    const detail = t(
      'Le fichier n’est pas conforme PDF/A en l’état : « PDF/A » (Conversion) en crée une copie conforme.',
    );
    return result('highest', label, 'info', detail);
  }
  const reached = t(
    '{highest} d’après ces contrôles{x}. Pour une validation complète, utilisez un validateur dédié (veraPDF).',
    { highest, x: differsFrom(highest, declared) },
  );
  if (isClaimTrue) return result('highest', label, 'info', reached);
  const lacking = t(
    'Mais le fichier ne le déclare pas comme il faut, et un service d’archives peut le refuser : « PDF/A » (Conversion) en crée une copie qui le déclare.',
  );
  return result('highest', label, 'warning', `${reached} ${lacking}`);
}

/** Whether a file keeps to this level. */
export function checkPdfALevel(seen: Inspection, level: CheckedLevel): ConformanceReport {
  const declared = declaredPdfA(seen.doc) ?? undefined;
  const { part, conformance } = pdfaPartOf(level);
  const label = `PDF/A-${level}`;
  const findings = faultsAt(seen, level);
  const said = declaration(declared);
  const results = [
    lineOf({ id: 'declared', label: said.label, kept: said.detail, broken: !declared && said.detail }, findings),
    ...commonLines(seen, findings),
    ...lettersLines(seen, level, findings),
  ];
  if (part === 1) {
    results.push(transparencyLine(findings));
    const broken = t('Calques présents : interdits en PDF/A-1.');
    results.push(
      lineOf({ id: 'layers', label: t('Sans calques (PDF/A-1)'), kept: t('Aucun calque.'), broken }, findings),
    );
  }
  const attachments = attachmentsOf(seen);
  if (attachments) results.push(attachmentsLine(attachments, part, conformance, findings));
  results.push(...otherLines(results, findings));
  return reportOn(label, declared, results);
}

function attachmentsLine(attachments: number, part: number, conformance: string, findings: readonly Finding[]) {
  const label = t('Pièces jointes');
  const isFree = part === 3 || /[EF]/.test(conformance);
  const kept = isFree
    ? t('{attachments} pièce(s) jointe(s), permises à ce niveau.', { attachments })
    : t('{attachments} pièce(s) jointe(s) : elles doivent être elles-mêmes des PDF/A à ce niveau (non vérifié ici).', {
        attachments,
      });
  const broken = part === 1 && t('{attachments} pièce(s) jointe(s) : interdites en PDF/A-1.', { attachments });
  const line = lineOf({ id: 'attachments', label, kept, broken }, findings);
  return line.status === 'ok' && !isFree ? { ...line, status: 'warning' as const } : line;
}

const declaration = (declared: string | undefined) =>
  result(
    'declared',
    t('Déclaration PDF/A'),
    declared ? 'ok' : 'info',
    declared ? t('Le fichier se déclare {declared}.', { declared }) : t('Le fichier ne se déclare pas PDF/A.'),
  );

/** What every level asks. */
function commonLines(seen: Inspection, findings: readonly Finding[]): CheckResult[] {
  const hasMetadata = !!streamAt(seen.doc.catalog, 'Metadata');
  const hasProfile = hasOutputProfile(seen);
  const scripts = countScripts(seen.doc, seen.once(dictsOf));
  return [
    lineOf(
      {
        id: 'encryption',
        label: t('Sans chiffrement'),
        kept: t('Le fichier n’est pas chiffré.'),
        broken: t('Le fichier est protégé : un PDF/A ne peut pas l’être.'),
      },
      findings,
    ),
    lineOf(
      {
        id: 'metadata',
        label: t('Métadonnées XMP'),
        kept: t('Présentes.'),
        broken: !hasMetadata && t('Absentes : obligatoires en PDF/A.'),
      },
      findings,
    ),
    lineOf(
      {
        id: 'outputIntent',
        label: t('Profil de couleurs de sortie'),
        kept: hasProfile
          ? t('Profil de sortie PDF/A incorporé.')
          : t('Aucun profil nécessaire : chaque couleur du document a déjà le sien.'),
        before: !hasProfile && t('Pas de profil de sortie PDF/A (couleurs non calibrées).'),
      },
      findings,
    ),
    lineOf({ id: 'fonts', label: t('Polices incorporées'), kept: t('Toutes les polices sont incorporées.') }, findings),
    lineOf(
      {
        id: 'scripts',
        label: t('Sans script'),
        kept: t('Aucun script.'),
        before: scripts > 0 && t('{scripts} script(s) ou action(s) automatique(s) : interdits en PDF/A.', { scripts }),
      },
      findings,
    ),
    lineOf(
      {
        id: 'annotations',
        label: t('Commentaires conformes'),
        kept: t('Commentaires imprimables, avec leur apparence.'),
      },
      findings,
    ),
    lineOf({ id: 'forms', label: t('Apparence des champs'), kept: t('Les champs ont leur apparence.') }, findings),
  ];
}

const transparencyLine = (findings: readonly Finding[]) =>
  lineOf(
    {
      id: 'transparency',
      label: t('Sans transparence (PDF/A-1)'),
      kept: t('Aucune transparence.'),
      before: t('Transparence présente : interdite en PDF/A-1.'),
    },
    findings,
  );

/** What only levels u and a ask: below them it is told, and forbids nothing. */
function lettersLines(seen: Inspection, level: CheckedLevel, findings: readonly Finding[]): CheckResult[] {
  const { part } = pdfaPartOf(level);
  // PDF/A-4 knows no letters; what its readers need is the same.
  const top = findBroken(seen, `A-${part === 4 ? 2 : (part as 1 | 2 | 3)}a`, ['unicode', 'tagged']);
  const asked = new Set(findings.map(({ line }) => line));
  const lines = [
    {
      id: 'unicode' as const,
      label: t('Texte Unicode (niveaux u et a)'),
      kept: t('Tout le texte se restitue en Unicode.'),
    },
    { id: 'tagged' as const, label: t('Balises et langue (niveau a)'), kept: t('Document balisé, langue précisée.') },
  ];
  return lines.map(line => {
    if (asked.has(line.id)) return lineOf(line, findings);
    const told = lineOf(line, top);
    return told.status === 'fail' ? { ...told, status: 'warning' } : told;
  });
}
