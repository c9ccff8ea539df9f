import { deleteEntries, numberAt, setEntry } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { actionDict, type PageRefOf } from '../actions/actionDict';
import { isSame } from '../fields/changedFeatures';
import type { FieldTrigger, FormField } from '../fields/formField';
import { flagsFor } from '../fields/visibility';
import type { Changed } from './fieldEntries';
import { changeOwn } from './fieldLook';

export interface WidgetTools {
  /** For actions that go to a page. */
  pageRefOf?: PageRefOf;
}

/** Writes what belongs to one place of a field, but for its look. */
export function writeWidget(widget: PDFDict, record: FormField, changed: Changed, { pageRefOf }: WidgetTools) {
  const { rect, visibility, align = 'left', action } = record;
  if (changed.has('rect')) setEntry(widget, 'Rect', rect);
  if (changed.has('visibility')) setEntry(widget, 'F', flagsFor(visibility, numberAt(widget, 'F')));
  if (changed.has('align')) setEntry(widget, 'Q', ['left', 'center', 'right'].indexOf(align));
  if (changed.has('actions')) writeTriggers(widget, record, pageRefOf);
  if (changed.has('action')) setEntry(widget, 'A', action && actionDict(widget.context, action, pageRefOf));
}

export const TRIGGERS: Readonly<Record<FieldTrigger, string>> = {
  click: 'U',
  enter: 'E',
  exit: 'X',
  focus: 'Fo',
  blur: 'Bl',
};

/** A trigger that does the same as before keeps what its author wrote. */
function writeTriggers(widget: PDFDict, { actions, read }: FormField, pageRefOf?: PageRefOf) {
  const actionOn = (list: FormField['actions'], trigger: string) =>
    list?.findLast(one => one.trigger === trigger)?.action;
  const differing = Object.entries(TRIGGERS).flatMap(([trigger, key]) => {
    const action = actionOn(actions, trigger);
    if (isSame(action, actionOn(read?.actions, trigger))) return [];
    return [[key, action && actionDict(widget.context, action, pageRefOf)]];
  });
  // A click also does what /A says.
  if (differing.some(([key]) => key === TRIGGERS.click)) deleteEntries(widget, 'A');
  changeOwn(widget, 'AA', Object.fromEntries(differing));
}
