import { changeHandwritten, handwrittenDialog, useHandwritten } from '../../../state/handwrittenSignatures';
import { useAppWindow } from '../../../window/hooks';
import { SignatureDialog } from './SignatureDialog';

export default function HandwrittenHost() {
  const app = useAppWindow();
  return (
    <SignatureDialog
      signatures={useHandwritten()}
      onCreate={signature => changeHandwritten(kept => [...kept, signature])}
      onDelete={removed => changeHandwritten(kept => kept.filter(({ id }) => id !== removed))}
      onRename={(renamed, label) =>
        changeHandwritten(kept =>
          kept.map(signature => (signature.id === renamed ? { ...signature, label } : signature)),
        )
      }
      onClose={() => app.set(handwrittenDialog, { open: false })}
    />
  );
}
