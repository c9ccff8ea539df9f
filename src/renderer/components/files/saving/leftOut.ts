import type { BuildResult } from '../../../../core/build/build';
import { t } from '../../../i18n';

/** What a build could not write, after a word for what was done: "Enregistré". Empty when nothing is missing. */
export const leftOut = (
  {
    failedFields,
    failedTextEdits: count,
    lostBinaries,
    missingLetters,
    pagesAsPictures,
    correctedScansKept,
    untaggedPages,
    isUndeclared,
    wasArchive,
    hasOldInvoiceData,
    notForWeb,
  }: Losses,
  done: string,
) =>
  [
    failedFields.length &&
      t('{done}, mais ces champs n’ont pas pu être remplis : {join}', { done, join: failedFields.join(', ') }),
    count &&
      t(
        '{done}, mais {count} {count|modification de texte ou d’objet n’a pas pu être appliquée|modifications de texte ou d’objet n’ont pas pu être appliquées}.',
        { done, count },
      ),
    lostBinaries && withoutBinaries(done, lostBinaries),
    pagesAsPictures &&
      t(
        '{done}, mais le contenu de {count} {count|page caviardée|pages caviardées} est devenu une image, où rien ne se recherche.',
        {
          done,
          count: pagesAsPictures,
        },
      ),
    correctedScansKept &&
      t(
        '{done}, mais l’image de {count} {count|page corrigée|pages corrigées} garde l’ancien texte dans le fichier : s’il est confidentiel, caviardez-le.',
        { done, count: correctedScansKept },
      ),
    untaggedPages &&
      t(
        '{done}, mais {count} {count|page au contenu illisible reste|pages au contenu illisible restent} sans balises.',
        { done, count: untaggedPages },
      ),
    isUndeclared &&
      t(
        '{done}, mais sans se déclarer accessible (PDF/UA) : un lecteur d’écran pourrait mal le lire. « Vérifier l’accessibilité » dit pourquoi.',
        { done },
      ),
    wasArchive &&
      t('{done}, mais ce n’est plus une archive PDF/A : « PDF/A » (Conversion) en fait une nouvelle copie.', { done }),
    hasOldInvoiceData &&
      t(
        '{done}, mais les données jointes à cette facture électronique n’ont pas changé, et ce sont elles que lira le logiciel du destinataire.',
        { done },
      ),
    missingLetters.size &&
      t('{done}, mais aucune police installée n’a ces lettres, remplacées par « ? » sur les pages : {letters}', {
        done,
        letters: [...missingLetters].slice(0, 20).join(' '),
      }),
    notForWeb && nextSentence(done, notForWeb),
  ]
    .filter(Boolean)
    .join(' — ');

export const withoutBinaries = (done: string, count: number) =>
  t(
    '{done}, mais {count} {count|image ou fichier ajouté est illisible et manque|images ou fichiers ajoutés sont illisibles et manquent}.',
    { done, count },
  );

/** What several builds could not write, as if they were one. */
export type Losses = Omit<BuildResult, 'bytes' | 'keptFields'>;
export const joinLosses = (results: readonly Losses[]): Losses => {
  const sum = (count: (result: Losses) => number) => results.reduce((all, result) => all + count(result), 0);
  return {
    signaturesRemoved: sum(result => result.signaturesRemoved),
    failedFields: [...new Set(results.flatMap(result => result.failedFields))],
    failedTextEdits: sum(result => result.failedTextEdits),
    textsOver: results.flatMap(result => result.textsOver),
    lostBinaries: sum(result => result.lostBinaries),
    pagesAsPictures: sum(result => result.pagesAsPictures),
    correctedScansKept: sum(result => result.correctedScansKept),
    untaggedPages: sum(result => result.untaggedPages),
    isUndeclared: results.some(result => result.isUndeclared),
    wasArchive: results.some(result => result.wasArchive),
    hasOldInvoiceData: results.some(result => result.hasOldInvoiceData),
    attachmentsLeft: Math.max(0, ...results.map(({ attachmentsLeft = 0 }) => attachmentsLeft)),
    missingLetters: new Set(results.flatMap(result => [...result.missingLetters])),
    removedTexts: results.flatMap(result => result.removedTexts),
    hiddenLayers: [...new Set(results.flatMap(({ hiddenLayers = [] }) => hiddenLayers))],
  };
};

/** After the word for what was done with pages of files that stay as they are: their signatures hold only there. */
export function withSignatures(done: string, { signaturesRemoved: count }: Pick<Losses, 'signaturesRemoved'>) {
  const sentence = t(
    '{count} {count|signature numérique ne vaut|signatures numériques ne valent} que dans le fichier d’origine.',
    { count },
  );
  return count ? nextSentence(done, sentence) : done;
}

export const nextSentence = (done: string, next: string) => `${done.replace(/[^.]$/, '$&.')} ${next}`;

/** The whole sentence for such pages that are in files of their own now. `what` begins the one that names what they lack. */
export function savedApart(losses: Losses, what: string, done: string) {
  const told = withSignatures(leftOut(losses, what) || done, losses);
  const { attachmentsLeft: count } = losses;
  const sentence = t(
    '{count} {count|pièce jointe reste|pièces jointes restent} dans le seul document d’origine, comme les données d’une facture électronique.',
    { count },
  );
  return count ? nextSentence(told, sentence) : told;
}
