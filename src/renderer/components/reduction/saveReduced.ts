import type { BuildResult, ProgressKind } from '../../../core/build/build';
import type { CleanReport } from '../../../core/cleaning/cleanOptions';
import { downsampleFor } from '../../../core/reduction/levels';
import { type OptimizeChoice, reductionOf } from '../../../core/reduction/optimizeChoice';
import type { ReductionReport } from '../../../core/reduction/reduction';
import { t } from '../../i18n';
import { baseName, documentState } from '../../state/document/document';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { leftOut, withSignatures } from '../files/saving/leftOut';
import { saveCopy } from '../files/saving/saveCopy';
import { isSmallEnough, kilobytes } from '../files/saving/smallerCopy';

interface ReducedCopy extends BuildResult {
  reduced: ReductionReport;
  before: number;
  after: number;
}

/** Writes a lighter copy of the document. The document and its file stay as they are. */
export const saveReduced = (app: AppWindow, choice: OptimizeChoice) =>
  app.run(t('réduction de taille'), app =>
    saveCopy(app, {
      of: 'document',
      name: t('{baseName} (réduit).pdf', { baseName: app.get(baseName) }),
      make: app => makeReduced(app, choice),
      says(copy, location) {
        const lacking = leftOut(copy, t('Copie enregistrée'));
        const done = `${summary(copy, choice)} — ${location}`;
        return withSignatures(lacking ? `${lacking} — ${done}` : done, copy);
      },
    }),
  );

async function makeReduced(app: ActionWindow, choice: OptimizeChoice): Promise<ReducedCopy | null> {
  const onPage = app.track(() => t('Optimisation…'));
  const steps: { [Kind in ProgressKind]?: typeof onPage } = {
    images: app.track((done, total) => t('Réduction des images : {x} / {total}…', { x: done + 1, total })),
    web: app.track(() => t('Optimisation pour le Web…')),
  };
  const onDisk = sizeOnDisk(app);
  const built = await app.doc.build(undefined, {
    reduce: reductionOf(choice),
    isForWeb: choice.web,
    title: app.get(baseName),
    signal: app.signal,
    onProgress: (done, total, what) => ((what && steps[what]) ?? onPage)(done, total),
  });
  const reduced = built.reduced as ReductionReport;
  const after = built.bytes.length;
  const copy = { ...built, reduced, after, before: onDisk ?? after + reduced.saved };
  return (await isSmallEnough(t('Réduire la taille'), copy)) ? copy : null;
}

/** What the user sees of the document in its folder. Unsaved changes are in no file yet. */
function sizeOnDisk(app: AppWindow) {
  const { dirty, file } = app.get(documentState);
  return dirty ? null : file?.version?.size;
}

function summary(copy: ReducedCopy, choice: OptimizeChoice) {
  const { before, after, reduced } = copy;
  const gone = reduced.cleaned ? removedParts(reduced.cleaned).join(', ') : '';
  const change = Math.round((1 - after / before) * 100);
  return [
    ...changedParts(reduced, choice).map(part => `${part}, `),
    gone && `${t('retirés : {join}', { join: gone })} ; `,
    choice.web && !copy.notForWeb && `${t('optimisé pour le Web')} ; `,
    `${kilobytes(before)} → ${kilobytes(after)} `,
    `(${after <= before ? t('{gain} % de gain', { gain: change }) : t('{x} % plus gros', { x: Math.max(1, -change) })})`,
  ]
    .filter(Boolean)
    .join('');
}

function changedParts(report: ReductionReport, { level, custom, fonts }: OptimizeChoice) {
  const { reduced, kept, embeddedFonts, stripped, bilevel } = report;
  const isAsked = downsampleFor(level, custom) !== null;
  return [
    reduced && t('{reduced} image(s) réduite(s)', { reduced }),
    kept && t('{kept} {kept|image gardée telle quelle|images gardées telles quelles}', { kept }),
    isAsked && !reduced && !kept && t('aucune image à réduire'),
    embeddedFonts && t('{embeddedFonts} police(s) incorporée(s)', { embeddedFonts }),
    fonts.embed !== 'keep' && !embeddedFonts && t('aucune police incorporée'),
    stripped &&
      (level === 'placeholders'
        ? t('{stripped} image(s) remplacée(s) par un espace', { stripped })
        : t('{stripped} image(s) retirée(s)', { stripped })),
    bilevel && t('{bilevel} image(s) noir et blanc recompressée(s)', { bilevel }),
  ].filter(Boolean);
}

const removedParts = (report: CleanReport) => {
  const { comments, invalidLinks, attachments, scripts, thumbnails, commonFonts, neverFonts, alternates } = report;
  return [
    comments && t('{comments} commentaire(s)', { comments }),
    invalidLinks && t('{invalidLinks} lien(s) non valide(s)', { invalidLinks }),
    report.bookmarks && t('signets'),
    report.tags && t('balises'),
    attachments && t('{attachments} pièce(s) jointe(s)', { attachments }),
    scripts && t('{scripts} script(s)', { scripts }),
    thumbnails && t('{thumbnails} miniature(s)', { thumbnails }),
    report.metadata && t('métadonnées XMP'),
    commonFonts && t('{commonFonts} police(s) courante(s)', { commonFonts }),
    neverFonts && t('{neverFonts} police(s) de la liste « ne jamais incorporer »', { neverFonts }),
    alternates && t('{alternates} image(s) de substitution', { alternates }),
  ].filter(Boolean);
};
