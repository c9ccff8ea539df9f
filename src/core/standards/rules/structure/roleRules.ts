import { t } from '../../../i18n';
import { dictAt, nameAt, setEntry } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import { isStandard } from '../../../structure/standardTypes';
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

/** The types that lead back to each other, where this one ends up among them. */
function circleOf({ type, roles }: Role): string[] {
  const passed: string[] = [];
  let next: string | undefined = type;
  for (; next !== undefined && !passed.includes(next); next = nameAt(roles, next)) passed.push(next);
  return next === undefined ? [] : passed.slice(passed.indexOf(next));
}

/** Nobody sees what types stand for: a copy or a declaration sets it right. */
export const roleRules = rulesOf(usedRoles, [
  {
    line: 'tagged',
    // PDF/A-1 only asks about types of the document's own: OpenOffice has each standard one stand for itself.
    asked: { 'A-2': '6.7.3.4', 'A-3': '6.7.3.4', 'UA-1': '7.1' },
    from: 'a',
    isKept: role => circleOf(role).length === 0,
    // What leads to them keeps its meaning: a type of its own may stand for a standard one that stands for itself.
    mend(role) {
      const circle = circleOf(role);
      const end = circle.find(isStandard) ?? circle[0];
      if (end !== undefined) setEntry(role.roles, end, undefined);
      return true;
    },
    nameOf: ({ type }) => type,
    says: names => t('Balises dont le type renvoie à lui-même : {names}.', { names: names.join(', ') }),
  },
]);
