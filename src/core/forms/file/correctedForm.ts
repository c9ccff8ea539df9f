// Pages of a form give way to their corrected version, whose fields go on being the same ones.
import type { PDFDocument } from '../../pdf/pdflib';
import type { Steps } from '../../pdf/steps';
import { acceptedAnswer } from '../answers/acceptedAnswer';
import { isAnsweredAnew } from '../answers/correctedAnswers';
import { groupsAbove } from '../fields/fieldNames';
import { answerAt, type FormValue, type FormValues } from '../formValue';
import { boxesOf } from './boxes';
import { actionScript } from './fieldScripts';
import { type FieldOfForm, findFields } from './formFields';
import { readFacts } from './readField';

/** Pages count from 0. */
export interface PresentForm {
  doc: PDFDocument;
  /** Under which its fields stand. */
  group?: string;
  replaced: ReadonlySet<number>;
  staying: ReadonlySet<number>;
}

/**
 * The group of the replaced pages' form, for a file that brings their corrected version: what the `taken` pages have in
 * common with the document are fields of the replaced pages, and no other answers than those that stay on other pages.
 * Undefined for another form. `made` are the names of fields on the staying pages that no file has.
 */
export function* correctedGroup(
  coming: PDFDocument,
  taken: ReadonlySet<number>,
  present: readonly PresentForm[],
  answers: FormValues,
  made: ReadonlySet<string>,
): Steps<{ group: string | undefined } | undefined> {
  const [replaced, staying] = [new Map<string, FieldOfForm>(), new Map<string, FieldOfForm>()];
  const groups = new Set<string | undefined>();
  for (const { doc, group, ...pages } of present) {
    for (const field of yield* findFields(doc)) {
      // A field that is on no page belongs to all of them.
      const isNowhere = field.widgets.length === 0;
      if (isOn(field, pages.replaced)) groups.add(group);
      if (isNowhere || isOn(field, pages.replaced)) replaced.set(field.name, replaced.get(field.name) ?? field);
      if (isNowhere || isOn(field, pages.staying)) staying.set(field.name, staying.get(field.name) ?? field);
    }
  }
  const [group] = groups;
  if (groups.size !== 1) return undefined;

  const names = new Set([...replaced.keys(), ...staying.keys(), ...made]);
  const above = new Set([...names].flatMap(groupsAbove));
  let isCorrection = false;
  for (const field of yield* findFields(coming)) {
    yield;
    if (field.widgets.length && !isOn(field, taken)) continue;
    const name = group ? `${group}.${field.name}` : field.name;
    const former = replaced.get(name);
    if (made.has(name)) return undefined;
    if (former) {
      if (!isSameField(field, former, answerAt(answers, name), staying.has(name))) return undefined;
      isCorrection ||= former.widgets.length > 0;
    } else if (staying.has(name) || above.has(name) || groupsAbove(name).some(group => names.has(group)))
      return undefined;
  }
  return isCorrection ? { group } : undefined;
}

const isOn = ({ widgets }: FieldOfForm, pages: ReadonlySet<number>) =>
  widgets.some(({ pageIndex }) => pages.has(pageIndex));

function isSameField(field: FieldOfForm, former: FieldOfForm, answer: FormValue | undefined, stays: boolean) {
  const [now, before] = [readFacts(field, boxesOf(field)), readFacts(former, boxesOf(former))];
  if (now.type !== before.type || now.kind !== before.kind) return false;
  if (!stays || !now.kind || actionScript(field.dict, 'C')) return true;
  return !isAnsweredAnew(now, before, answer) && acceptedAnswer(now, answer ?? before.value) !== undefined;
}
