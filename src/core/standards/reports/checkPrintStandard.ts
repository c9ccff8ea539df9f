import { t } from '../../i18n';
import { STANDARD_INFO } from '../../metadata/standard';
import { dictsAt, infoOf, nameAt, textAt } from '../../pdf/objects';
import { findBroken } from '../findBroken';
import type { Inspection } from '../inspection/inspection';
import { declaredAs, versionOf } from '../rules/exchangeRules';
import type { LineId } from '../rules/lines';
import type { CheckedStandard, ConformanceReport } from './conformance';
import { lineOf, otherLines, reportOn } from './reportLines';

const OLD = ['X-1a', 'X-3'];
const DESIGNATING = ['X-4p', 'X-5pg'];

/** Whether a file keeps to a standard for printers or engineers. */
export function checkPrintStandard(seen: Inspection, standard: CheckedStandard): ConformanceReport {
  const { label } = STANDARD_INFO[standard];
  const declared = declaredAs(seen, standard);
  const findings = findBroken(seen, standard);
  const lines = [...linesOf(seen, standard, label, declared)].map(([id, label, kept]) =>
    lineOf({ id, label, kept }, findings),
  );
  const results = [...lines, ...otherLines(lines, findings)];
  return reportOn(label, declared, results);
}

/** The lines of the report, each with what is said when nothing is broken. */
function* linesOf(
  seen: Inspection,
  standard: CheckedStandard,
  label: string,
  declared: string | undefined,
): Generator<[id: LineId, label: string, kept: string]> {
  const isForPrinters = standard !== 'E-1';
  const isOld = OLD.includes(standard);
  yield ['declared', t('Déclaration {label}', { label }), t('Le fichier se déclare {declared}.', { declared })];
  yield ['encryption', t('Sans chiffrement'), t('Le fichier n’est pas chiffré.')];
  yield ['version', t('Version du format PDF'), t('PDF {version}.', { version: versionOf(seen) })];
  if (isForPrinters)
    yield ['outputIntent', t('Profil de sortie'), outputCondition(seen, DESIGNATING.includes(standard))];
  yield ['fonts', t('Polices incorporées'), t('Toutes les polices sont incorporées.')];
  if (isForPrinters) {
    yield ['trimBox', t('Format fini (TrimBox)'), t('Chaque page a son format fini.')];
    yield ['trapped', t('Recouvrement indiqué (Trapped)'), trapping(seen)];
  }
  if (isOld) {
    yield ['transparency', t('Sans transparence'), t('Aucune transparence.')];
    yield ['layers', t('Sans calques'), t('Aucun calque.')];
    yield ['colors', t('Couleurs'), t('Pas de couleur RVB non caractérisée.')];
    yield ['attachments', t('Pièces jointes'), t('Aucune pièce jointe.')];
  }
  yield ['scripts', t('Sans script'), t('Aucun script.')];
  if (isForPrinters) {
    yield ['annotations', t('Commentaires hors de l’impression'), t('Aucun commentaire imprimé dans le format fini.')];
  }
  if (!isOld) yield ['metadata', t('Métadonnées XMP'), t('Présentes.')];
}

function outputCondition({ doc }: Inspection, isDesignated: boolean) {
  const intent = dictsAt(doc.catalog, 'OutputIntents').find(each => nameAt(each, 'S') === 'GTS_PDFX');
  const identifier = textAt(intent, 'OutputConditionIdentifier')?.trim();
  return isDesignated
    ? t('Condition d’impression désignée ({condition}).', { condition: identifier || t('profil incorporé') })
    : t('Profil de sortie incorporé ({condition}).', {
        condition: textAt(intent, 'OutputCondition')?.trim() || identifier || t('sans nom'),
      });
}

function trapping({ doc }: Inspection) {
  const trapped = nameAt(infoOf(doc), 'Trapped') ?? textAt(infoOf(doc), 'Trapped');
  return t('Recouvrement : {value}.', { value: trapped === 'True' ? t('fait') : t('non fait') });
}
