/*
 * Asks for a web address and lays it as a link, or removes the link of the selected box. What is
 * typed is normalized at each render, and the result decides both whether the answer is refused
 * and which address is laid.
 */
import { useState } from 'react';
import { normalizeUrl } from '../../../../core/document/addresses';
import { t } from '../../../i18n';
import { selectedBox } from '../../../state/advancedEditor/editorUi';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Field } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import type { EditorDialogProps } from '../dialogs';
import { layLink, unlinkBox } from './webLinks';

export function WebLinkDialog({ onClose }: EditorDialogProps) {
  const app = useAppWindow();
  const box = useSlice(selectedBox);
  // The link of the box only fills the field at first; a later change of selection does not
  // overwrite what is typed.
  const [typed, setTyped] = useState(box?.link ?? '');
  const url = normalizeUrl(typed);
  // A blank field disables the answer without a message; text that normalizeUrl rejects brings up
  // the refusal.
  const answer = {
    label: t('OK'),
    disabled: !typed.trim(),
    refusal: !!typed.trim() && !url && t('Adresse refusée : http, https ou mailto seulement.'),
    give() {
      onClose();
      if (url) void layLink(app, url);
    },
  };
  // The box is the one from this render, so its id is still at hand after onClose.
  function unlink() {
    onClose();
    if (box) unlinkBox(app, box.id);
  }
  return (
    <Dialog
      title={t('Lien vers une adresse web')}
      size="small"
      onClose={onClose}
      answer={answer}
      aside={box?.link && <Button onClick={unlink}>{t('Retirer le lien')}</Button>}
    >
      <Field label={t('Adresse')}>
        <input autoFocus value={typed} placeholder="https://…" onChange={({ target }) => setTyped(target.value)} />
      </Field>
      <p className="hint">
        {t(
          'Le lien est posé sur le texte sélectionné (souligné en bleu), sur tout le paragraphe à défaut, ou sur l’objet sélectionné.',
        )}
      </p>
    </Dialog>
  );
}
