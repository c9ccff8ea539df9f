import { storedAttachments } from '../attachments/readAttachments';
import { t } from '../i18n';
import { textAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import type { CheckResult } from './checkResult';
import { countAnnotations } from './countAnnotations';
import { judged, line } from './line';
import type { StructureSummary } from './structureSummary';

export function annotationLines(
  doc: PDFDocument,
  structure: StructureSummary | undefined,
  isTagged: boolean,
): CheckResult[] {
  const found = countAnnotations(doc, structure);
  const { fields, fieldsWithoutTip, links, linksWithoutText } = found;
  const results: CheckResult[] = [];
  if (fields)
    results.push(
      fieldsWithoutTip
        ? line(
            'tooltips',
            'fail',
            t(
              '{fieldsWithoutTip} champ(s) sur {fields} sans info-bulle : un lecteur d’écran n’annonce que leur nom technique.',
              { fieldsWithoutTip, fields },
            ),
            'tooltips',
          )
        : line('tooltips', 'ok', t('Chaque champ a une info-bulle.')),
    );
  if (links)
    results.push(
      judged(
        'links',
        linksWithoutText,
        t('{linksWithoutText} lien(s) sur {links} sans description.', { linksWithoutText, links }),
        t('Chaque lien a une description.'),
        'tag',
      ),
      judged(
        'linkTargets',
        found.repeatedTargets,
        t(
          '{n} cible(s) visée(s) par plusieurs liens d’une même page : un lecteur d’écran annonce chaque lien ; gardez-en un, ou donnez-leur des descriptions distinctes.',
          { n: found.repeatedTargets },
        ),
        t('Pas de liens répétés vers une même cible sur une page.'),
      ),
    );
  if (found.targets)
    results.push(
      judged(
        'targetSize',
        found.smallTargets,
        t(
          '{n} lien(s) ou champ(s) sur {total} de moins de 44 × 44 pixels (33 points) : difficiles à toucher ou à cliquer (un lien dans une phrase en est dispensé).',
          { n: found.smallTargets, total: found.targets },
        ),
        t('Les liens et les champs ont une taille suffisante.'),
      ),
    );
  if (found.described)
    results.push(
      judged(
        'annotAlt',
        found.withoutDescription,
        t(
          '{n} commentaire(s) ou lien(s) sur {total} sans description (texte du commentaire ou texte de remplacement de sa balise).',
          { n: found.withoutDescription, total: found.described },
        ),
        t('Chaque commentaire et chaque lien a une description.'),
      ),
    );
  if (isTagged && (fields || links || found.outside))
    results.push(
      found.outside
        ? line(
            'annotsTagged',
            'fail',
            t('{annotsOutside} lien(s), champ(s) ou commentaire(s) hors de la structure.', {
              annotsOutside: found.outside,
            }),
            'tag',
          )
        : line('annotsTagged', 'ok', t('Rattachés à la structure.')),
    );
  if (fields || links)
    results.push(
      found.pagesWithWrongTabs
        ? line(
            'tabs',
            'fail',
            t('{wrongTabs} page(s) dont l’ordre de tabulation ne suit pas la structure.', {
              wrongTabs: found.pagesWithWrongTabs,
            }),
            'tag',
          )
        : line('tabs', 'ok', t('La touche Tab suit la structure du document.')),
    );
  return [...results, ...attachmentLine(doc)];
}

function attachmentLine(doc: PDFDocument): CheckResult[] {
  const files = storedAttachments(doc);
  if (!files.length) return [];
  const noDesc = files.filter(({ specification }) => !textAt(specification, 'Desc')?.trim()).length;
  const fault = t('{noDesc} pièce(s) jointe(s) sur {length} sans description.', { noDesc, length: files.length });
  return [judged('attachments', noDesc, fault, t('Chaque pièce jointe a une description.'))];
}
