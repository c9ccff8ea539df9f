import { Suspense } from 'react';
import { DIALOGS, type DialogId } from '../../dialogs';
import { recoveryUi } from '../../state/files/recovery';
import { provided } from '../../window/feature';
import { useSlice } from '../../window/hooks';

/** What opening a document asks by itself. It waits until the user has dealt with his recovery copies. */
const OPENING_QUESTIONS: readonly DialogId[] = ['rights', 'scannedDocument', 'password'];

/** A large dialog is `lazy` within its host: it is loaded when it is first shown, and no other waits for it. */
export function DialogHost() {
  const { dialogs } = useSlice(provided);
  const isRecovering = useSlice(recoveryUi).open;
  return DIALOGS.map(id => {
    const Host = !(isRecovering && OPENING_QUESTIONS.includes(id)) && dialogs[id];
    return (
      Host && (
        <Suspense key={id}>
          <Host />
        </Suspense>
      )
    );
  });
}
