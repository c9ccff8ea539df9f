import { t } from '../../../i18n';
import { changeHandwritten, takeSignature, useHandwritten } from '../../../state/signing/handwrittenSignatures';
import { changeToolSettings } from '../../../state/tools';
import { conditions } from '../../../window/conditions';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { SignatureDialog } from './SignatureDialog';

interface HandwrittenHostProps {
  /** Takes a new one, which is otherwise in the user's hand. */
  onCreated?(id: string): void;
  onClose(): void;
}

export default function HandwrittenHost({ onCreated, onClose }: HandwrittenHostProps) {
  const app = useAppWindow();
  const places = useSlice(conditions, ({ pages }) => pages) && !onCreated;
  /** And goes: the next click is for the page. */
  function take(id: string, told?: string) {
    takeSignature(app, id, told);
    onClose();
  }
  return (
    <SignatureDialog
      signatures={useHandwritten()}
      onCreate={signature => {
        changeHandwritten(kept => [...kept, signature]);
        onCreated?.(signature.id);
        if (places) take(signature.id, t('Signature enregistrée : cliquez sur la page pour l’apposer.'));
      }}
      onUse={places ? take : undefined}
      onDelete={removed => changeHandwritten(kept => kept.filter(({ id }) => id !== removed))}
      onRename={(renamed, label) =>
        changeHandwritten(kept =>
          kept.map(signature => (signature.id === renamed ? { ...signature, label } : signature)),
        )
      }
      onDefault={usual => {
        changeHandwritten(kept => kept.map(signature => ({ ...signature, default: signature.id === usual })));
        changeToolSettings(app, { signatureId: usual });
      }}
      onClose={onClose}
    />
  );
}
