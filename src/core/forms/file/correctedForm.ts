// Pages of a form give way to their corrected version, whose fields go on being the same ones.
import type { PDFDocument } from '../../pdf/pdflib';
import type { Steps } from '../../pdf/steps';
import { isAnsweredAnew } from '../answers/correctedAnswers';
import { answerAt, type FormValues } from '../formValue';
import { boxesOf } from './boxes';
import { actionScript } from './fieldScripts';
import { type FieldOfForm, findFields, holdersOf } from './formFields';
import { identityOf } from './joinFields';
import { readFacts } from './readField';
import { groupsAbove } from './standBeside';

/** Pages count from 0. */
export interface PresentForm {
  doc: PDFDocument;
  /** Under which its fields stand. */
  group?: string;
  replaced: ReadonlySet<number>;
  staying: ReadonlySet<number>;
}

/**
 * The group of the replaced pages' form, for a file that brings their corrected version: what its pages have in common
 * with the document are fields of the replaced pages, and those that stay on other pages too have no other answer there.
 * Undefined for another form.
 */
export function* correctedGroup(
  coming: PDFDocument,
  taken: ReadonlySet<number>,
  present: readonly PresentForm[],
  answers: FormValues,
): Steps<{ group: string | undefined } | undefined> {
  const [replaced, staying] = [new Map<string, FieldOfForm>(), new Map<string, FieldOfForm>()];
  const groups = new Set<string | undefined>();
  for (const { doc, group, ...pages } of present) {
    for (const field of yield* findFields(doc)) {
      if (isOn(field, pages.replaced)) groups.add(group);
      // One that is on no page belongs to all of them.
      for (const [known, own] of [
        [replaced, pages.replaced],
        [staying, pages.staying],
      ] as const) {
        if ((!field.widgets.length || isOn(field, own)) && !known.has(field.name)) known.set(field.name, field);
      }
    }
  }
  const [group] = groups;
  if (groups.size !== 1) return undefined;

  const names = new Set([...replaced.keys(), ...staying.keys()]);
  const above = new Set([...names].flatMap(groupsAbove));
  let isCorrection = false;
  for (const field of yield* findFields(coming)) {
    yield;
    if (field.widgets.length && !isOn(field, taken)) continue;
    const name = group ? `${group}.${field.name}` : field.name;
    const [former, other] = [replaced.get(name), staying.get(name)];
    if (!former && (other || above.has(name) || groupsAbove(name).some(group => names.has(group)))) return undefined;
    if (!former) continue;
    const [now, before] = [factsOf(field), factsOf(former)];
    if (now.type !== before.type || now.kind !== before.kind) return undefined;
    // Readers take them for one.
    if (other && identity(field) !== identity(other)) return undefined;
    const isCalculated = !!actionScript(field.dict, 'C');
    if (other && !isCalculated && isAnsweredAnew(now, before, answerAt(answers, name))) return undefined;
    isCorrection ||= former.widgets.length > 0;
  }
  return isCorrection ? { group } : undefined;
}

const isOn = ({ widgets }: FieldOfForm, pages: ReadonlySet<number>) =>
  widgets.some(({ pageIndex }) => pages.has(pageIndex));

const factsOf = (field: FieldOfForm) => readFacts(field, boxesOf(field));

const identity = (field: FieldOfForm) =>
  JSON.stringify([...new Set(Array.from(holdersOf(field), holder => identityOf(holder, false)))]);
