import { Suspense } from 'react';
import { DIALOGS } from '../../dialogs';
import { isOpeningQuestion } from '../../state/files/openingQuestions';
import { recoveryUi } from '../../state/files/recovery';
import { provided } from '../../window/feature';
import { useSlice } from '../../window/hooks';

/**
 * A large dialog is `lazy` within its host: it is loaded when it is first shown, and no other waits for it. What opening a
 * document asks waits until the user has dealt with his recovery copies.
 */
export function DialogHost() {
  const { dialogs } = useSlice(provided);
  const isRecovering = useSlice(recoveryUi).open;
  return DIALOGS.map(id => {
    const Host = !(isRecovering && isOpeningQuestion(id)) && dialogs[id];
    return (
      Host && (
        <Suspense key={id}>
          <Host />
        </Suspense>
      )
    );
  });
}
