import { changeHandwritten, useHandwritten } from '../../../state/signing/handwrittenSignatures';
import { SignatureDialog } from './SignatureDialog';

export default function HandwrittenHost({ onClose }: { onClose(): void }) {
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
      onClose={onClose}
    />
  );
}
