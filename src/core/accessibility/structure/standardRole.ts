import { nameAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';

/** The structure types that every reader knows (ISO 32000-1, 14.8.4). */
// biome-ignore format: a list
const STANDARD_TYPES = [
  'Document', 'Part', 'Art', 'Sect', 'Div', 'BlockQuote', 'Caption', 'TOC', 'TOCI', 'Index', 'NonStruct', 'Private',
  'P', 'H', 'H1', 'H2', 'H3', 'H4', 'H5', 'H6', 'L', 'LI', 'Lbl', 'LBody', 'Table', 'TR', 'TH', 'TD', 'THead', 'TBody',
  'TFoot', 'Span', 'Quote', 'Note', 'Reference', 'BibEntry', 'Code', 'Link', 'Annot', 'Ruby', 'Warichu', 'Figure',
  'Formula', 'Form',
] as const;

const isStandard = (role: string) => (STANDARD_TYPES as readonly string[]).includes(role);

/** Roles may lead back to each other. */
const MOST_STEPS = 10;

/** What a role of the document's own stands for. `roles` is its /RoleMap; a role that it doesn't know stays as it is. */
export function standardRole(role: string, roles: PDFDict | undefined): string {
  let found = role;
  for (let step = 0; step < MOST_STEPS && !isStandard(found); step++) found = nameAt(roles, found) ?? found;
  return found;
}
