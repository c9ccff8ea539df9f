/*
 * Turns the outcome of a recognition into one message. No readings at all, and readings without
 * any text, leave early with a message of their own; otherwise the figures are counted and put
 * together into a longer one. From there on they are taken over the pages with text alone, so a
 * page where nothing was found adds to none of them. A clause with nothing to tell is an empty
 * string or a 0, which the template or the final filter swallows.
 */
import { hasText, type PageReading } from '../../../core/ocr/pageReading';
import { isDoubtful, isInText } from '../../../core/text/ocrWord';
import { t } from '../../i18n';

/** What has come of a recognition, in a sentence or two; `skipped` pages had text already. */
export function describeReadings(readings: readonly PageReading[], skipped: number): string {
  if (readings.length === 0)
    return t(
      'Aucune page à reconnaître : elles contiennent déjà du texte (choisissez « Toutes les pages » pour forcer l’OCR).',
    );
  const found = readings.filter(hasText);
  const kept = readings.filter(({ isKept }) => isKept).length;
  // With no kept page this is the number 0, not a text; `filter(Boolean)` drops it at both returns
  // that use it.
  const keptText =
    kept &&
    t(
      '{kept} {kept|page garde son texte : ses|pages gardent leur texte : leurs} liens, champs ou commentaires seraient perdus.',
      { kept },
    );
  if (found.length === 0)
    return [t('Aucun texte trouvé sur {n} page(s).', { n: readings.length }), keptText].filter(Boolean).join(' ');

  const all = found.flatMap(reading => reading.words);
  const words = all.filter(isInText);
  // Of 120 words read, 117 of them in the text, 3 are missing; `count` below says 117.
  const missing = all.length - words.length;
  // The test may return anything, since `filter` goes by truthiness: a `turn` of 0 or an absent
  // `picture` isn't counted.
  const pagesThat = (is: (reading: PageReading) => unknown) => found.filter(is).length;
  const [turned, straightened] = [pagesThat(({ turn }) => turn), pagesThat(({ wasAskew }) => wasAskew)];
  const straightenedImages = pagesThat(({ picture }) => picture?.isStraightened);
  const cleanedImages = pagesThat(({ picture }) => picture?.isCleaned);
  const [replacedText, imageText] = [pagesThat(page => page.replacesText), pagesThat(page => page.isOfPictures)];
  const doubtful = words.filter(isDoubtful).length;
  const done = t(
    'OCR terminé : {count} mot(s) reconnu(s) sur {size} page(s){x}{x2}{x3}{x4}{x5}{x6}. Le texte se cherche et se copie déjà (outil « Sélection de texte ») ; enregistrez le document pour le garder dans le fichier.',
    {
      count: words.length,
      size: found.length,
      x: turned ? t(', {size} page(s) retournée(s)', { size: turned }) : '',
      x2: straightened
        ? t(', {straightened} page(s) de travers redressée(s) {x}', {
            straightened,
            x: straightenedImages
              ? t('(dont {straightenedImages} image(s) redressée(s) dans le PDF)', { straightenedImages })
              : t('pour la lecture'),
          })
        : '',
      x3: cleanedImages ? t(', {cleanedImages} image(s) nettoyée(s)', { cleanedImages }) : '',
      x4: replacedText ? t(', texte d’origine remplacé sur {replacedText} page(s)', { replacedText }) : '',
      x5: imageText ? t(', texte des images lu sur {imageText} page(s) de texte', { imageText }) : '',
      x6: doubtful ? t(', {doubtful} mot(s) douteux', { doubtful }) : '',
    },
  );
  // First: a long message is cut off in the status bar.
  const missingText =
    missing &&
    t(
      '{missing} {missing|mot trop mal lu manque|mots trop mal lus manquent} au texte : « Vérifier l’OCR » {missing|le|les} montre.',
      { missing },
    );
  // `skipped` works like `keptText`: a 0 stays a 0 and is filtered out below.
  const more = [skipped && t('{skipped} page(s) déjà textuelles ignorée(s).', { skipped }), keptText];
  return [missingText, done, ...more].filter(Boolean).join(' ');
}
