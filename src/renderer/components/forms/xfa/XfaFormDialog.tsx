import { useEffect, useEffectEvent, useState } from 'react';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { openXfaForm, type XfaForm } from '../../../pdf/opening/xfaForm';
import type { ActionWindow } from '../../../window/appWindow';
import { Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { askConfirm } from '../../kit/dialogs/prompts';
import { useDialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import { XfaPages } from './XfaPages';

interface XfaFormDialogProps {
  /** Of the document. */
  name: string;
  bytes: Uint8Array;
  password?: string | undefined;
  /** The form's author forbids to fill it in. */
  isLocked: boolean;
  /** `fill` gives the PDF with the answers. */
  onSave(app: ActionWindow, fill: () => Promise<Uint8Array>): Promise<boolean>;
  /** What saves the answers that would be lost now; null when there are none. */
  onTyped(save: (() => Promise<boolean>) | null): void;
  onClose(): void;
}

type State = 'loading' | 'none' | XfaForm | { trouble: string };

/** Shows an XFA form as the rendering engine lays it out, to be filled in and saved as a copy. */
export function XfaFormDialog({ name, bytes, password, isLocked, onSave, onTyped, onClose }: XfaFormDialogProps) {
  const [state, setState] = useState<State>('loading');
  const [isTyped, setTyped] = useState(false);
  const work = useDialogWork(t('enregistrement'), () => setTyped(false));
  const form = typeof state === 'object' && 'pdf' in state ? state : undefined;

  useEffect(() => {
    const ending = new AbortController();
    const { signal } = ending;
    const opening = openXfaForm(bytes, password, signal);
    opening.then(
      form => signal.aborted || setState(form ?? 'none'),
      error => signal.aborted || setState({ trouble: describeLoadError(error) }),
    );
    return () => {
      ending.abort();
      opening.then(
        form => form?.destroy(),
        () => {},
      );
    };
  }, [bytes, password]);

  const save = async () => !!form && work.start(app => onSave(app, () => form.pdf.saveDocument()));
  const saveNow = useEffectEvent(save);
  const tell = useEffectEvent(onTyped);
  useEffect(() => tell(isTyped ? () => saveNow() : null), [isTyped]);

  async function leave() {
    const question = {
      title: t('Abandonner ce formulaire ?'),
      message: t('Les réponses qui n’ont pas été enregistrées seront perdues.'),
      confirm: t('Abandonner'),
      cancel: t('Continuer'),
      loses: true,
    };
    if (!isTyped || (await askConfirm(question))) onClose();
  }

  const refusal = isLocked && t('L’auteur de ce document interdit de remplir le formulaire.');
  return (
    <Dialog
      title={t('Formulaire XFA — {name}', { name })}
      size="large"
      className="xfa-dialog"
      onClose={leave}
      closeLabel={t('Fermer')}
      work={work}
      aside={
        <p className="hint">
          {t('Les scripts du formulaire ne sont pas exécutés (calculs automatiques et contrôles éventuels).')}
        </p>
      }
      answer={{
        label: t('Enregistrer le formulaire rempli…'),
        give: save,
        disabled: !form,
        refusal: form && refusal,
        byButton: true,
      }}
    >
      {state === 'loading' && <p role="status">{t('Lecture du formulaire XFA…')}</p>}
      {state === 'none' && (
        <p>
          {t(
            'Ce document a aussi un formulaire PDF ordinaire : remplissez-le directement dans les pages (Formulaires › Remplir).',
          )}
        </p>
      )}
      {typeof state === 'object' && 'trouble' in state && (
        <Trouble>{t('Formulaire XFA illisible : {x}', { x: state.trouble })}</Trouble>
      )}
      {form && (
        <WorkFields work={work}>
          <XfaPages form={form} onTyped={() => setTyped(true)} />
        </WorkFields>
      )}
    </Dialog>
  );
}
