import { t } from '../../i18n';
import { deleteEntries, dictAt, dictOf, itemsAt, nameAt, objectAt, setEntry, setList, textAt } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import { structureRoot } from '../../structure/mergeStructure';
import { standardRole } from '../../structure/standardRole';
import { walkTags } from '../../structure/walkTags';
import {
  containerAt,
  detach,
  elementRefs,
  insertElement,
  keepPage,
  lastOf,
  locate,
  newElement,
  pathOf,
  type Tag,
} from './locateTag';
import { TEXTS } from './readTagTree';
import { writeTableAttributes } from './tableAttributes';
import { nameFor, shownName } from './tagNames';
import { isWithin, type TagPath, type TagProperties } from './tagTree';

const SPOKEN = [TEXTS.alt, TEXTS.actualText, TEXTS.expansion, TEXTS.title];
const CELLS = ['TH', 'TD'];

/** An empty path stands for the root. Gives the path of the new element. */
export function addTag(doc: PDFDocument, parentPath: TagPath, role: string, at?: number): TagPath {
  const line = containerAt(doc, parentPath);
  const element = newElement(doc.context, '?');
  writeRole(doc, element, role);
  insertElement(lastOf(line), element, at);
  return pathOf([...line, element]);
}

/** With all that is in it. The content stays on the pages, without a tag. */
export function removeTag(doc: PDFDocument, path: TagPath) {
  const line = locate(doc, path);
  const tag = lastOf(line);
  detach((line.at(-2) as Tag).dict, [tag]);
  for (const { element } of walkTags(tag.dict)) {
    for (const kid of itemsAt(element, 'K').map(entry => doc.context.lookup(entry))) {
      // The structure that is written next has other numbers.
      for (const key of ['Stm', 'Obj'])
        deleteEntries(dictOf(objectAt(dictOf(kid), key)), 'StructParents', 'StructParent');
    }
  }
  // Deleted, so that no bookmark or note keeps it in the file.
  doc.context.delete(tag.ref);
}

/** Gives the new path. */
export function moveTag(doc: PDFDocument, from: TagPath, toParent: TagPath, at?: number): TagPath {
  if (isWithin(toParent, from)) throw new Error(t('une balise ne peut pas être collée dans elle-même'));
  const line = locate(doc, from);
  const [tag, parent] = [lastOf(line), line.at(-2) as Tag];
  const target = containerAt(doc, toParent);
  const isLater = at !== undefined && lastOf(target).dict === parent.dict && (from.at(-1) as number) < at;
  detach(parent.dict, [tag]);
  keepPage(tag.dict, parent.page, lastOf(target).page);
  insertElement(lastOf(target), tag, isLater ? at - 1 : at);
  return pathOf([...target, tag]);
}

/** Removes empty tags, also those that held only such. Says how many they were. */
export function removeEmptyTags(doc: PDFDocument): number {
  const root = structureRoot(doc);
  if (!root) return 0;
  const roles = dictAt(root, 'RoleMap');
  /** Office programs describe pictures by figures without content, and cells keep the others of their row in place. */
  const isEmpty = ({ dict }: Tag) =>
    itemsAt(dict, 'K').length === 0 &&
    !SPOKEN.some(key => textAt(dict, key)?.trim()) &&
    !CELLS.includes(standardRole(nameAt(dict, 'S') ?? '', roles));
  let count = 0;
  // From the last to the first, each comes after those in it.
  for (const { element } of [...walkTags(root)].reverse()) {
    const empty = elementRefs({ dict: element }).filter(isEmpty);
    if (!empty.length) continue;
    detach(element, empty);
    for (const { ref } of empty) doc.context.delete(ref);
    count += empty.length;
  }
  return count;
}

export function setTagProperties(doc: PDFDocument, path: TagPath, properties: TagProperties) {
  const tag = lastOf(locate(doc, path));
  const { role, classes, table } = properties;
  if (table) writeTableAttributes(tag.dict, table);
  if (role?.trim()) writeRole(doc, tag, role);
  for (const [field, key] of Object.entries(TEXTS)) {
    const text = properties[field as keyof typeof TEXTS]?.trim();
    if (text !== undefined) setEntry(tag.dict, key, text ? hexText(text) : undefined);
  }
  if (!classes) return;
  const map = dictAt(structureRoot(doc), 'ClassMap');
  const names = classes.flatMap(name => (name.trim() ? nameFor(name.trim(), map) : []));
  if (names.length === 1) setEntry(tag.dict, 'C', names[0]);
  else setList(tag.dict, 'C', names);
}

/** A role that stays keeps its spelling. */
function writeRole(doc: PDFDocument, { dict }: Tag, role: string) {
  if (shownName(objectAt(dict, 'S')) !== role.trim())
    setEntry(dict, 'S', nameFor(role.trim(), dictAt(structureRoot(doc), 'RoleMap')));
}
