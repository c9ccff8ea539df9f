/*
 * Connects the signature dialog to the kept signatures: it reads them from the `handwritten` slice
 * and turns a creation, deletion or update into a function from the kept list to the next one,
 * handed to `changeHandwritten`.
 */
import { changeHandwritten, handwritten, handwrittenDialog } from '../../../state/handwrittenSignatures';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { SignatureDialog } from './SignatureDialog';

export default function SignatureHost() {
  const app = useAppWindow();
  const { signatures } = useSlice(handwritten);
  return (
    <SignatureDialog
      signatures={signatures}
      onCreate={signature => changeHandwritten(app, kept => [...kept, signature])}
      onDelete={removed => changeHandwritten(app, kept => kept.filter(({ id }) => id !== removed))}
      onUpdate={changed => {
        // Signatures missing from `changed` stay as they are: with a and b kept and only b
        // changed, a falls through `??` and keeps its place.
        const byId = new Map(changed.map(signature => [signature.id, signature]));
        changeHandwritten(app, kept => kept.map(signature => byId.get(signature.id) ?? signature));
      }}
      onClose={() => app.set(handwrittenDialog, { open: false })}
    />
  );
}
