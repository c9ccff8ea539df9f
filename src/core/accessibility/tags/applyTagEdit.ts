import type { PDFDocument } from '../../pdf/pdflib';
import { tagToArtifact } from './artifacts';
import { addTag, moveTag, removeEmptyTags, removeTag, setTagProperties } from './editTree';
import { ensureRoot } from './locateTag';
import { mergeTags } from './mergeTags';
import { tagAnnotations } from './tagAnnotations';
import { tagContent } from './tagContent';
import type { TagEdit, TagEditResult } from './tagTree';

/** Changes the structure of a finished document. `finishStructure` must follow. */
export async function applyTagEdit(doc: PDFDocument, edit: TagEdit): Promise<TagEditResult> {
  switch (edit.kind) {
    case 'root':
      ensureRoot(doc);
      return {};
    case 'add':
      return { path: addTag(doc, edit.parent, edit.role) };
    case 'move':
      return { path: moveTag(doc, edit.from, edit.toParent, edit.at) };
    case 'remove':
      removeTag(doc, edit.path);
      return {};
    case 'removeEmpty':
      return { count: removeEmptyTags(doc) };
    case 'properties':
      setTagProperties(doc, edit.path, edit.properties);
      return { path: edit.path };
    case 'artifact':
      return { count: await tagToArtifact(doc, edit.path, edit.as) };
    case 'merge':
      return { path: mergeTags(doc, edit.paths), count: edit.paths.length };
    case 'annotations':
      return { count: tagAnnotations(doc, edit.options) };
    case 'content':
      return { path: tagContent(doc, edit.page, edit.shown, edit.role, edit.parent) };
  }
}
