/*
 * Collects the filled-in text fields of the form as targets for the spell check. It waits until
 * the forms are read, drops the fields whose text isn't free prose of the user, and looks up where
 * each remaining one lies on the pages. The result is sorted by field name, not by place.
 */
import type { Rect } from '../../../../core/geometry/geometry';
import type { SpellTarget } from '../../../../core/spelling/targets';
import { byText } from '../../../../shared/byText';
import { t } from '../../../i18n';
import { documentState, sourceLookup } from '../../../state/document/document';
import { documentForm, formAnswers, forms, formsAreRead, widgetsInFile } from '../../../state/forms/forms';
import type { AppWindow } from '../../../window/appWindow';
import { until } from '../../../window/slices';

/** The texts that are written in fields, by the names of these. */
export async function fieldTargets(app: AppWindow): Promise<SpellTarget[]> {
  await until(app, formsAreRead, Boolean);
  const { formUi } = await import('../../../state/forms/formUi');
  const { locked, calculated } = app.get(formUi);
  // Nothing in a locked form is offered for correction.
  if (locked) return [];
  const answers = app.get(formAnswers);
  // Calculated fields, passwords and fields with an input format are left out along with read-only
  // ones.
  const fields = [...app.get(documentForm).fields.values()].filter(
    ({ name, kind, type, readOnly, password, inputFormat }) =>
      kind === 'text' && type === 'text' && !readOnly && !password && !inputFormat && !calculated.has(name),
  );
  return fields
    .map(({ name }): SpellTarget => {
      // An unanswered field becomes an empty text and is dropped by the filter below.
      const text = String(answers[name] ?? '');
      return { kind: 'field', id: name, label: t('Champ « {name} »', { name }), text, ...placeOf(app, name) };
    })
    .filter(({ text }) => text.trim())
    .sort((a, b) => byText(a.id, b.id));
}

/**
 * A field may have widgets on several pages: the first page in document order wins. Without a
 * widget the target simply has no page, which does no harm to its correction, as answers are
 * written by name.
 */
function placeOf(app: AppWindow, name: string): { pageId?: string; rect?: Rect } {
  const { read } = app.get(forms);
  for (const { id, sourceId, pageIndex } of app.get(documentState).pages) {
    const widgets = widgetsInFile(read, app.get(sourceLookup)(sourceId), pageIndex);
    const widget = widgets.find(widget => widget.name === name);
    if (widget) return { pageId: id, rect: widget.rect };
  }
  return {};
}
