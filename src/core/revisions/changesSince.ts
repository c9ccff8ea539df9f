import { compareTexts } from '../comparison/compareTexts';
import { wordCount } from '../comparison/reading/pageWords';
import { readPageWords } from '../comparison/reading/readPageWords';
import { createVocabulary } from '../comparison/reading/vocabulary';
import { collectFormFields } from '../forms/data/collectFormFields';
import { readForm } from '../forms/file/readForm';
import type { FormValue } from '../forms/formValue';
import { t } from '../i18n';
import { annotations } from '../pdf/annotations';
import { refsFrom } from '../pdf/cleanup';
import { asNumber, entryAt, listAt, nameAt, textAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import { type PDFDict, type PDFDocument, PDFStream } from '../pdf/pdflib';
import type { ChangeKind, Circumstances } from '../signing/revisions/changesAfter';
import { createSameness, type IsSame } from '../signing/revisions/sameness';
import { addedWithoutSignature, changedLooks, changedSignatures } from './changedLooks';
import { laterChanges } from './laterChanges';
import { type ComparedPage, comparedPages, movedPages, type PagePair, samePages, samePart, usedBy } from './pairPages';

export interface RevisionChange {
  /** From 1, in the present version. None for what concerns the whole document. */
  page?: number;
  /** For the user. */
  text: string;
}

export interface ChangesSince {
  /** What a reader sees differently. */
  changes: RevisionChange[];
  /** Besides, there is nothing but what leaves the document as it was signed. */
  harmless: boolean;
  /** What was touched, whether it is seen or not. */
  kinds: ChangeKind[];
}

const SUBTYPES = (): Record<string, string> => ({
  Text: t('note'),
  FreeText: t('zone de texte'),
  Highlight: t('surlignage'),
  Underline: t('soulignement'),
  Squiggly: t('soulignement'),
  StrikeOut: t('texte barré'),
  Square: t('rectangle'),
  Circle: t('ellipse'),
  Line: t('ligne'),
  Ink: t('dessin'),
  Stamp: t('tampon'),
  Polygon: t('polygone'),
  PolyLine: t('ligne brisée'),
  Link: t('lien'),
  FileAttachment: t('pièce jointe'),
  Caret: t('insertion de texte'),
});

/** By which a comment that stays in its place may say something else. */
const SAYS = ['Contents', 'RC', 'AP', 'C', 'A', 'Dest', 'QuadPoints', 'Vertices', 'InkList', 'L', 'FS'];

/** What is said of a change that is none of the words, comments or answers that can be shown. */
const UNSEEN = (): Partial<Record<ChangeKind, string>> => ({
  pages: t('Des pages se présentent autrement.'),
  covered: t('Un ajout (signature, commentaire ou champ) cache du contenu signé.'),
  overlaid: t('Une signature ajoutée est posée sur du contenu signé, qui reste lisible.'),
  shown: t('Un champ montre d’autres mots, bien que sa réponse soit la même.'),
  forbidden: t('La signature ne permet pas tout ce qui a été changé ensuite.'),
  signatures: t('Une signature qui était déjà là a été modifiée ou retirée.'),
  form: t('Des réponses du formulaire ont changé.'),
  fields: t('Le formulaire a changé, mais pas ses réponses.'),
  comments: t('Des commentaires ou des liens ont été enregistrés autrement.'),
  actions: t('Le document fait autre chose à son ouverture : un script, par exemple.'),
  damaged: t('Ce qui a été ajouté au fichier est endommagé ou ambigu : d’autres lecteurs peuvent montrer autre chose.'),
});

/** What has changed in a file since so many of its first bytes were all of it, as after a signature. */
export async function changesSince(
  file: Uint8Array,
  length: number,
  circumstances: Circumstances = {},
): Promise<ChangesSince> {
  const { harmless, changes: kinds, signatures } = await laterChanges(file, length, circumstances);
  const seen = harmless ? {} : await seenChanges(file, length, circumstances);
  const told: RevisionChange[] = Object.values(seen).flat();
  const unseen = UNSEEN();
  for (const kind of kinds) {
    const text = seen[kind === 'shown' ? 'fields' : kind]?.length ? undefined : unseen[kind];
    if (text) told.push({ text });
  }
  if (signatures) told.push({ text: t('{sigs} signature(s) ajoutée(s) après celle-ci.', { sigs: signatures }) });
  if (told.length && kinds.includes('other'))
    told.push({
      text: t(
        'Ce qui a été ajouté au fichier ne se voit pas tout entier sur les pages : par exemple des signets, des actions ou des pièces jointes.',
      ),
    });
  return { changes: told, harmless, kinds };
}

/** By what they concern, in the order in which they are told. */
async function seenChanges(
  file: Uint8Array,
  length: number,
  { password, unproved }: Circumstances,
): Promise<Partial<Record<ChangeKind, RevisionChange[]>>> {
  const docs = [await openPdf(file.subarray(0, length), password), await openPdf(file, password)] as const;
  const [before, after] = [comparedPages(docs[0]), comparedPages(docs[1])];
  const isSame = createSameness(docs[0].context, docs[1].context);
  const same = samePages(before, after, isSame);
  const { texts, partners } = compareWords(before, after, same);
  const pairs = after.flatMap((now): PagePair[] => {
    const old = partners.get(now);
    return old ? [{ before: old, after: now }] : [];
  });
  const answers = await changedAnswers(...docs);
  const answered = new Set(answers.map(({ name }) => name));
  return {
    pages: [
      ...countOfPages(before.length, after.length),
      ...changedPages({ before, after, pairs, same, texts }, isSame),
    ],
    comments: pairs.flatMap(pair => changedComments(pair, isSame)),
    form: answers.map(({ text }) => ({ text })),
    fields: [
      ...pairs.flatMap(pair => changedLooks(pair, isSame, answered)),
      ...addedWithoutSignature(...docs, length, unproved),
    ],
    signatures: changedSignatures(...docs, isSame),
  };
}

/** What has changed in the text of each page, and which page of the older version each of the newer one was. */
function compareWords(
  before: readonly ComparedPage[],
  after: readonly ComparedPage[],
  same: ReadonlyMap<ComparedPage, ComparedPage>,
) {
  const vocabulary = createVocabulary();
  const read = (page: ComparedPage) => ({ page, words: readPageWords(page.page, vocabulary) });
  const partners = new Map(same);
  const known = new Set(same.values());
  let older = before.filter(old => !known.has(old)).map(read);
  // A page that says the same is the same one, whatever else has changed on it: its words are no other page's.
  const newer = after
    .filter(now => !same.has(now))
    .map(read)
    .filter(({ page, words }) => {
      const old = wordCount(words) && older.find(other => isEqual(other.words.texts, words.texts));
      if (!old) return true;
      partners.set(page, old.page);
      older = older.filter(other => other !== old);
      return false;
    });
  const [olderPages, newerPages] = [older, newer].map(side => side.map(({ page }) => page)) as Pages[] as [
    Pages,
    Pages,
  ];
  const outcome = compareTexts(
    older.map(({ words }) => words),
    newer.map(({ words }) => words),
    vocabulary,
  );

  const present = new Map<ComparedPage, ComparedPage>();
  for (const pair of outcome.pairs) {
    const [old, now] = [olderPages[pair.older ?? -1], newerPages[pair.newer ?? -1]];
    if (!old || !now || partners.has(now) || present.has(old)) continue;
    partners.set(now, old);
    present.set(old, now);
  }
  const texts = new Map<ComparedPage, string[]>();
  for (const { newer, older: olderPlaces, before: textA, after: textB } of outcome.differences) {
    // What has come or gone with its page is told of with that.
    const pages = textB
      ? newer.map(({ page }) => newerPages[page])
      : olderPlaces.map(({ page }) => present.get(olderPages[page] as ComparedPage));
    const page = pages.find(page => page && partners.has(page));
    if (!page) continue;
    const text = textA
      ? textB
        ? t('Texte modifié : « {textA} » → « {textB} »', { textA, textB })
        : t('Texte supprimé : « {textA} »', { textA })
      : t('Texte ajouté : « {textB} »', { textB });
    texts.set(page, [...(texts.get(page) ?? []), text]);
  }
  return { texts, partners };
}

type Pages = readonly ComparedPage[];

const isEqual = (some: Uint32Array, others: Uint32Array) =>
  some.length === others.length && some.every((word, index) => word === others[index]);

function countOfPages(na: number, nb: number): RevisionChange[] {
  if (nb > na) return [{ text: t('{x} page(s) ajoutée(s) ({na} → {nb}).', { x: nb - na, na, nb }) }];
  return nb < na ? [{ text: t('{x} page(s) supprimée(s) ({na} → {nb}).', { x: na - nb, na, nb }) }] : [];
}

interface Compared {
  before: readonly ComparedPage[];
  after: readonly ComparedPage[];
  pairs: readonly PagePair[];
  same: ReadonlyMap<ComparedPage, ComparedPage>;
  texts: ReadonlyMap<ComparedPage, readonly string[]>;
}

function changedPages({ before, after, pairs, same, texts }: Compared, isSame: IsSame): RevisionChange[] {
  const moved = movedPages(pairs);
  const pairOf = new Map(pairs.map(pair => [pair.after, pair]));
  const gone = new Set(before.filter(old => !pairs.some(pair => pair.before === old)));
  const changes = after.flatMap((now): RevisionChange[] => {
    const pair = pairOf.get(now);
    const page = now.index + 1;
    if (!pair) {
      const [exchanged] = [...gone].filter(({ index }) => index === now.index);
      if (exchanged) gone.delete(exchanged);
      return [{ page, text: exchanged ? t('Page remplacée par une autre.') : t('Page ajoutée.') }];
    }
    const found = [
      ...(moved.has(pair) ? [t('Page déplacée : elle était la page {page}.', { page: pair.before.index + 1 })] : []),
      ...(texts.get(now) ?? []),
    ];
    if (!same.has(now)) found.push(...drawnAnew(pair, isSame, found.length > 0));
    return found.map(text => ({ page, text }));
  });
  const removed = Array.from(gone, ({ index }) => ({
    text: t('Page {page} de la version d’avant supprimée.', { page: index + 1 }),
  }));
  return [...changes, ...removed];
}

/** Besides its text. A page that differs is told of in any case. */
function drawnAnew({ before, after }: PagePair, isSame: IsSame, isTold: boolean): string[] {
  const changes: string[] = [];
  if (!samePictures(before, after, isSame)) changes.push(t('Image ajoutée, supprimée ou remplacée.'));
  if (!['MediaBox', 'CropBox', 'Rotate'].every(key => samePart(isSame, before, after, key)))
    changes.push(t('Page pivotée, recadrée ou redimensionnée.'));
  return changes.length || isTold ? changes : [t('Dessin, couleur ou mise en page modifiés.')];
}

function picturesOn(compared: ComparedPage) {
  const { node, doc } = compared.page;
  const { context } = doc;
  return [...refsFrom(context, usedBy(compared).values(), object => object === node)].flatMap(ref => {
    const object = context.lookup(ref);
    return object instanceof PDFStream && nameAt(object.dict, 'Subtype') === 'Image' ? [object] : [];
  });
}

function samePictures(before: ComparedPage, after: ComparedPage, isSame: IsSame) {
  const left = picturesOn(before);
  const others = picturesOn(after);
  return (
    left.length === others.length &&
    others.every(picture => {
      const at = left.findIndex(other => isSame(other, picture));
      return at >= 0 && left.splice(at, 1).length > 0;
    })
  );
}

/** What identifies a comment in both versions. */
function keyOf(dict: PDFDict) {
  const rect = (listAt(dict, 'Rect') ?? []).map(value => Math.round(asNumber(value) ?? 0));
  return [nameAt(dict, 'Subtype'), rect, textAt(dict, 'NM') || textAt(dict, 'Contents') || ''].join('|');
}

function changedComments({ before, after }: PagePair, isSame: IsSame): RevisionChange[] {
  const commentsOn = ({ page }: ComparedPage) =>
    new Map(
      annotations(page)
        .filter(({ dict }) => !['Widget', 'Popup'].includes(nameAt(dict, 'Subtype') ?? ''))
        .map(({ dict }) => [keyOf(dict), dict]),
    );
  const labels = SUBTYPES();
  function labelOf(dict: PDFDict) {
    const subtype = nameAt(dict, 'Subtype') ?? '';
    const [label, who] = [labels[subtype] ?? subtype, textAt(dict, 'T')];
    return who ? t('{label} de {who}', { label, who }) : label;
  }
  const [old, now] = [commentsOn(before), commentsOn(after)];
  const page = after.index + 1;
  const changes: RevisionChange[] = [];
  for (const [key, dict] of now) {
    const was = old.get(key);
    const label = labelOf(dict);
    if (!was) changes.push({ page, text: t('Commentaire ajouté : {label}.', { label }) });
    else if (!SAYS.every(entry => isSame(entryAt(was, entry), entryAt(dict, entry))))
      changes.push({ page, text: t('Commentaire modifié : {label}.', { label }) });
  }
  for (const [key, dict] of old)
    if (!now.has(key)) changes.push({ page, text: t('Commentaire retiré : {label}.', { label: labelOf(dict) }) });
  return changes;
}

async function changedAnswers(...versions: [PDFDocument, PDFDocument]) {
  const [before, after] = (await Promise.all(
    versions.map(async doc => collectFormFields(await readForm(doc)).values),
  )) as [Answers, Answers];
  return [...new Set([...Object.keys(before), ...Object.keys(after)])].flatMap(name => {
    const values = { before: shownAnswer(before[name]), after: shownAnswer(after[name]) };
    return values.before === values.after
      ? []
      : [{ name, text: t('Champ « {name} » : « {before} » → « {after} »', { name, ...values }) }];
  });
}

type Answers = Readonly<Record<string, FormValue>>;

function shownAnswer(value: FormValue | undefined): string {
  if (value === undefined) return '';
  if (typeof value === 'boolean') return value ? t('cochée') : t('décochée');
  return typeof value === 'string' ? value : value.join(', ');
}
