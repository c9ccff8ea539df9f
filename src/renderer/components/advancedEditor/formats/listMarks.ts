import { changedMarks, type ListKind, listIndent, listKind } from '../../../../core/advancedEditor/textRules/lists';
import type { EditStyle, TextEdit } from '../../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { say } from '../../../state/advancedEditor/editorUi';
import { replaceLetters } from '../../../state/typing/letterLooks';
import type { AppWindow } from '../../../window/appWindow';
import { restyled } from '../../textEditing/typeParagraph';
import { isListed, listedPart, type PresentParagraph, presentParagraph } from './presentParagraph';
import { rewriteParagraph, sayWhatToDo } from './setParagraph';

type Marks = ReturnType<typeof changedMarks>;

/** Each mark looks like the first letter of its line, whatever font the old one had. */
const withMarks = (edit: TextEdit, block: TextBlock, marks: Marks): TextEdit =>
  marks.reduceRight((edit, { start, mark, next }) => {
    const plain = mark ? replaceLetters(edit, block, [start, start + mark.length], '') : edit;
    const [first = ''] = plain.text.slice(start, start + 2);
    return next ? replaceLetters(plain, block, [start, start + first.length], next + first) : plain;
  }, edit);

/** For the caret, which stays at its letter. */
const placeAfter = (marks: Marks) => (at: number) =>
  marks.reduce((place, { start, mark, next }) => {
    if (at < start) return place;
    return place + next.length - Math.min(mark.length, at - start);
  }, at);

function changeMarks(
  app: AppWindow,
  { edit, mark }: PresentParagraph,
  kind: ListKind | null,
  style: EditStyle = {},
  [from, to] = [0, edit.text.length],
) {
  const marks = changedMarks(edit.text.slice(from, to), kind, mark.level).map(change => ({
    ...change,
    start: change.start + from,
  }));
  rewriteParagraph(app, (edit, block) => restyled(block, withMarks(edit, block, marks), style), {
    placeOf: placeAfter(marks),
    mark,
  });
}

export function toggleList(app: AppWindow, kind: ListKind) {
  const paragraph = app.get(presentParagraph);
  if (paragraph) changeMarks(app, paragraph, isListed(paragraph, kind) ? null : kind, {}, listedPart(paragraph));
  else sayWhatToDo(app);
}

/** Puts an item one level down, further to the right, or up. */
export function changeListLevel(app: AppWindow, by: 1 | -1) {
  const paragraph = app.get(presentParagraph);
  if (!paragraph) return sayWhatToDo(app);
  const kind = listKind(paragraph.edit.text);
  if (!kind) return say(app, t('Niveau de liste : posez d’abord des puces ou une numérotation.'));
  const level = clamp((paragraph.mark.level ?? 1) + by, 1, 3) as 1 | 2 | 3;
  const levelled = { ...paragraph, mark: { ...paragraph.mark, level } };
  changeMarks(app, levelled, kind, { indent: listIndent(level) || undefined });
}
