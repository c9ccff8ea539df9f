import { useEffect, useMemo, useState } from 'react';
import { FIELD_KIND_LABELS } from '../../../../core/forms/fieldKinds';
import { namingAnew } from '../../../../core/forms/fields/changeFields';
import { type FieldDetails, withDetails } from '../../../../core/forms/fields/fieldDetails';
import { byText } from '../../../../shared/byText';
import { t } from '../../../i18n';
import { fieldDetails } from '../../../pdf/reading/fileActions';
import { documentState } from '../../../state/document/document';
import { copyToAllPages, fieldEditing, putFields, removeFields, takenNames } from '../../../state/forms/fieldEditing';
import { documentForm } from '../../../state/forms/forms';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { pageNumberOf } from '../../actions/followTarget';
import { whenFound } from '../../kit/whenFound';
import { joiningGroup } from '../editing/drawField';
import FieldDialog from './FieldDialog';

type Opened = NonNullable<ReturnType<typeof fieldEditing.load>['dialog']>;

export default function FieldDialogHost() {
  const dialog = useSlice(fieldEditing, ({ dialog }) => dialog);
  return dialog && <OpenDialog key={dialog.field.id} dialog={dialog} />;
}

const OF_NEW: FieldDetails = { features: {}, kept: {} };

async function readDetails(app: AppWindow, { pageId, field: { origin } }: Opened) {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.doc.source(page.sourceId);
  return origin && source ? fieldDetails(source, origin, index => pageNumberOf(app, source.id, index)) : OF_NEW;
}

function OpenDialog({ dialog }: { dialog: Opened }) {
  const app = useAppWindow();
  const pages = useSlice(documentState, ({ pages }) => pages);
  const { fields } = useSlice(documentForm);
  const [opened] = useState(dialog);
  const [details, setDetails] = useState(opened.field.origin ? undefined : OF_NEW);
  useEffect(() => whenFound(readDetails(app, opened), setDetails), [app, opened]);

  const { pageId, field, isNew = false } = opened;
  const x = t(FIELD_KIND_LABELS[field.kind]);
  const names = useMemo(() => [...fields.keys()].sort(byText), [fields]);
  const answered = useMemo(() => names.filter(name => fields.get(name)?.kind), [names, fields]);
  const [taken] = useState(() => takenNames(app, field.kind, isNew ? undefined : new Map([[pageId, [field]]])));
  const known = useMemo(() => {
    if (!details || !field.origin) return field;
    const others = app.get(documentState).pages.flatMap(page => page.fields);
    const called = new Map(others.flatMap(({ read, name, deleted }) => (read && !deleted ? [[read.name, name]] : [])));
    const nameNow = (name: string) => (fields.has(name) ? undefined : called.get(name));
    return withDetails(field, { ...details, features: namingAnew(details.features, nameNow) }, others);
  }, [app, field, details, fields]);
  return (
    <FieldDialog
      field={known}
      kept={details?.kept}
      isNew={isNew}
      takenNames={taken}
      fieldNames={names}
      answeredNames={answered}
      pages={pages}
      onApply={applied => {
        if (applied === known && !isNew) return;
        if (putFields(app, new Map([[pageId, [joiningGroup(app, applied, known)]]])) && isNew)
          setStatus(app, t('{x} « {name} » créé(e).', { x, name: applied.name }));
      }}
      onDelete={() => removeFields(app, new Map([[pageId, [field]]]))}
      onClone={applied => copyToAllPages(app, pageId, applied)}
      onClose={() => app.set(fieldEditing, { dialog: null })}
    />
  );
}
