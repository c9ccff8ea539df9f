import { useEffect } from 'react';
import { documentState } from '../../../state/document/document';
import { xfaForm } from '../../../state/forms/xfaForm';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { saveXfaForm } from './saveXfaForm';
import { XfaFormDialog } from './XfaFormDialog';

export function XfaHost() {
  const app = useAppWindow();
  const source = useSlice(documentState, ({ sources }) => sources[0]);
  // Done also when the document goes, and the dialog with it.
  useEffect(() => () => app.set(xfaForm, { save: null }), [app]);
  if (!source) return null;
  return (
    <XfaFormDialog
      key={source.id}
      name={source.name}
      bytes={source.bytes}
      password={source.password}
      isLocked={source.rights?.fillingForms === false}
      onSave={(inner, fill) => saveXfaForm(inner, source, fill)}
      onTyped={save => app.set(xfaForm, { save })}
      onClose={() => app.set(xfaForm, { source: null })}
    />
  );
}
