import { Suspense } from 'react';
import { DIALOGS } from '../../dialogs';
import { provided } from '../../window/feature';
import { useSlice } from '../../window/hooks';

/** A large dialog is `lazy` within its host: it is loaded when it is first shown, and no other waits for it. */
export function DialogHost() {
  const { dialogs } = useSlice(provided);
  return DIALOGS.map(id => {
    const Host = dialogs[id];
    return (
      Host && (
        <Suspense key={id}>
          <Host />
        </Suspense>
      )
    );
  });
}
