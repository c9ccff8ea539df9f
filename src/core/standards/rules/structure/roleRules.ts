import { t } from '../../../i18n';
import { dictAt, nameAt, setEntry } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import type { Inspection } from '../../inspection/inspection';
import { tagsOf } from '../../inspection/tags';
import { rulesOf } from '../rule';

/** The type of some tags, which may stand for another. */
interface Role {
  type: string;
  roles: PDFDict;
}

function usedRoles(seen: Inspection): Role[] {
  const { root, all } = seen.once(tagsOf);
  const roles = dictAt(root, 'RoleMap');
  return roles ? Array.from(new Set(all.map(({ role }) => role)), type => ({ type, roles })) : [];
}

/** Whether it stands for itself in the end, or for others that do. */
function leadsInCircles({ type, roles }: Role) {
  const passed = new Set<string>();
  let next: string | undefined = type;
  for (; next !== undefined && !passed.has(next); next = nameAt(roles, next)) passed.add(next);
  return next !== undefined;
}

/** Nobody sees what types stand for: a copy or a declaration sets it right. */
export const roleRules = rulesOf(usedRoles, [
  {
    line: 'tagged',
    // PDF/A-1 only asks about types of the document's own: OpenOffice has each standard one stand for itself.
    asked: { 'A-2': '6.7.3.4', 'A-3': '6.7.3.4', 'UA-1': '7.1' },
    from: 'a',
    isKept: role => !leadsInCircles(role),
    mend({ type, roles }) {
      setEntry(roles, type, undefined);
      return true;
    },
    nameOf: ({ type }) => type,
    says: names => t('Balises dont le type renvoie à lui-même : {names}.', { names: names.join(', ') }),
  },
]);
