import { diffWords } from '../advancedEditor/textRules/diffWords';
import { collectFormFields } from '../forms/data/collectFormFields';
import { readForm } from '../forms/file/readForm';
import type { FormValue } from '../forms/formValue';
import { t } from '../i18n';
import { annotations } from '../pdf/annotations';
import { refsFrom } from '../pdf/cleanup';
import { asNumber, entryAt, listAt, nameAt, textAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import { type PDFDict, type PDFDocument, PDFStream } from '../pdf/pdflib';
import { type ChangeKind, changesAfter } from '../signing/revisions/changesAfter';
import { type ComparedPage, comparedPages, movedPages, type PagePair, pairPages, samePart, usedBy } from './pairPages';
import { createSameness, type IsSame } from './sameness';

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

/** What has changed in a file since so many of its first bytes were all of it, as after a signature. */
export async function changesSince(file: Uint8Array, length: number, password?: string): Promise<ChangesSince> {
  const { harmless, changes: kinds, signatures } = await changesAfter(file, length, password ? { password } : {});
  const told: RevisionChange[] = harmless ? [] : await seenChanges(file, length, password);
  if (kinds.includes('covered')) told.push({ text: t('Une signature ajoutée ensuite cache du contenu signé.') });
  if (kinds.includes('damaged'))
    told.push({
      text: t(
        'Ce qui a été ajouté au fichier est endommagé ou ambigu : d’autres lecteurs peuvent montrer autre chose.',
      ),
    });
  if (signatures) told.push({ text: t('{sigs} signature(s) ajoutée(s) après celle-ci.', { sigs: signatures }) });
  return { changes: told, harmless, kinds };
}

async function seenChanges(file: Uint8Array, length: number, password?: string) {
  const [before, after] = [await openPdf(file.subarray(0, length), password), await openPdf(file, password)];
  const isSame = createSameness(before.context, after.context);
  const pairs = pairPages(comparedPages(before.getPages()), comparedPages(after.getPages()), isSame);
  return [
    ...countOfPages(before.getPageCount(), after.getPageCount()),
    ...changedPages(pairs, isSame),
    ...pairs.flatMap(pair => changedComments(pair, isSame)),
    ...(await changedFields(before, after)),
  ];
}

function countOfPages(na: number, nb: number): RevisionChange[] {
  if (nb > na) return [{ text: t('{x} page(s) ajoutée(s) ({na} → {nb}).', { x: nb - na, na, nb }) }];
  return nb < na ? [{ text: t('{x} page(s) supprimée(s) ({na} → {nb}).', { x: na - nb, na, nb }) }] : [];
}

function changedPages(pairs: readonly PagePair[], isSame: IsSame): RevisionChange[] {
  const moved = movedPages(pairs);
  const gone = new Map(pairs.flatMap(({ before, after }) => (before && !after ? [[before.index, before]] : [])));
  const changes = pairs.flatMap((pair): RevisionChange[] => {
    const { before, after } = pair;
    if (!after) return [];
    const page = after.index + 1;
    if (!before) {
      const isExchanged = gone.delete(after.index);
      return [{ page, text: isExchanged ? t('Page remplacée par une autre.') : t('Page ajoutée.') }];
    }
    return [
      ...(moved.has(pair) ? [t('Page déplacée : elle était la page {page}.', { page: before.index + 1 })] : []),
      ...(pair.isSame ? [] : changesOn(before, after, isSame)),
    ].map(text => ({ page, text }));
  });
  const removed = Array.from(gone.keys(), index => ({
    text: t('Page {page} de la version d’avant supprimée.', { page: index + 1 }),
  }));
  return [...changes, ...removed];
}

/** At least one: the two pages differ. */
function changesOn(before: ComparedPage, after: ComparedPage, isSame: IsSame): string[] {
  const changes = changedTexts(before.words(), after.words());
  if (!samePictures(before, after, isSame)) changes.push(t('Image ajoutée, supprimée ou remplacée.'));
  if (!['MediaBox', 'CropBox', 'Rotate'].every(key => samePart(isSame, before, after, key)))
    changes.push(t('Page pivotée, recadrée ou redimensionnée.'));
  return changes.length ? changes : [t('Dessin, couleur ou mise en page modifiés.')];
}

function changedTexts(before: readonly string[], after: readonly string[]): string[] {
  const changes: string[] = [];
  let [textA, textB] = ['', ''];
  function end() {
    const texts = { textA: textA.trim(), textB: textB.trim() };
    if (texts.textA && texts.textB) changes.push(t('Texte modifié : « {textA} » → « {textB} »', texts));
    else if (texts.textB) changes.push(t('Texte ajouté : « {textB} »', texts));
    else if (texts.textA) changes.push(t('Texte supprimé : « {textA} »', texts));
    [textA, textB] = ['', ''];
  }
  for (const { kind, text } of diffWords(before.join(' '), after.join(' '))) {
    if (kind === 'same' && text.trim()) end();
    if (kind !== 'ins') textA += text;
    if (kind !== 'del') textB += text;
    if (kind === 'same' && text.trim()) [textA, textB] = ['', ''];
  }
  end();
  return changes;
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
  if (!before || !after) return [];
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

async function changedFields(...versions: [PDFDocument, PDFDocument]): Promise<RevisionChange[]> {
  const [before, after] = (await Promise.all(
    versions.map(async doc => collectFormFields(await readForm(doc)).values),
  )) as [Answers, Answers];
  return [...new Set([...Object.keys(before), ...Object.keys(after)])].flatMap(name => {
    const values = { before: shownAnswer(before[name]), after: shownAnswer(after[name]) };
    return values.before === values.after
      ? []
      : [{ text: t('Champ « {name} » : « {before} » → « {after} »', { name, ...values }) }];
  });
}

type Answers = Readonly<Record<string, FormValue>>;

function shownAnswer(value: FormValue | undefined): string {
  if (value === undefined) return '';
  if (typeof value === 'boolean') return value ? t('cochée') : t('décochée');
  return typeof value === 'string' ? value : value.join(', ');
}
