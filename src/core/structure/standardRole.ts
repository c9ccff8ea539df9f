import { nameAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { isStandard } from './standardTypes';

/** Roles may lead back to each other. */
const MOST_STEPS = 10;

/** What a role of the document's own stands for. `roles` is its /RoleMap; a role that it doesn't know stays as it is. */
export function standardRole(role: string, roles: PDFDict | undefined): string {
  let found = role;
  for (let step = 0; step < MOST_STEPS && !isStandard(found); step++) found = nameAt(roles, found) ?? found;
  return found;
}
