/*
 * Asks whether hidden information should be removed, after a save or before a mail. The prop about
 * selects the wording, occasion selects the variant within it and decides where both buttons lead.
 */
import { t } from '../../i18n';
import { cleaningUi, type Occasion, openSendMail } from '../../state/cleaning';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Dialog } from '../kit/dialogs/Dialog';
import { openCleaning } from './openCleaning';

/**
 * The outer keys are also the fields of cleaningUi that hold the open question, since close clears
 * the one named by about. The inner keys are the occasions, so a new occasion needs a title and a
 * text in both entries.
 */
const QUESTIONS = {
  question: {
    titles: { saved: t('Document enregistré'), mail: t('Avant d’envoyer le document') },
    texts: {
      saved: t('Retirer les informations cachées avant de diffuser ce document ?'),
      mail: t('Retirer les informations cachées avant de diffuser ce document ?'),
    },
    hint: t(
      'Propriétés et métadonnées, scripts, pièces jointes, commentaires, calques masqués… « Nettoyer le document » les retire et enregistre une copie. Ce message se règle dans Fichier › Options › Fichiers et enregistrement › Document et liens.',
    ),
  },
  offer: {
    titles: { saved: t('Caviardage enregistré'), mail: t('Envoyer un document caviardé') },
    texts: {
      saved: t('Ce qui se trouvait sous les zones a été retiré du fichier.'),
      mail: t('Ce document a été caviardé, mais pas encore nettoyé.'),
    },
    hint: t(
      'D’autres informations peuvent encore révéler ce qui a été caviardé : propriétés et métadonnées, signets, commentaires, pièces jointes, calques masqués. « Nettoyer le document » les retire et enregistre une copie.',
    ),
  },
};

interface CleaningQuestionProps {
  about: keyof typeof QUESTIONS;
  occasion: Occasion;
}

/** Left by Escape, it sends nothing. */
export default function CleaningQuestion({ about, occasion }: CleaningQuestionProps) {
  const app = useAppWindow();
  const { titles, texts, hint } = QUESTIONS[about];
  const close = () => app.set(cleaningUi, { [about]: null });
  // Declining means different things: before a mail, the mail still opens with the document as it
  // is; after a save, nothing more happens.
  function goOn() {
    close();
    if (occasion === 'mail') openSendMail(app);
  }
  // Before a mail, the cleaning dialog is told to send its result. With wasAsked it also ticks
  // comments, which the hint of either question has named.
  function clean() {
    close();
    openCleaning(app, { sends: occasion === 'mail', wasAsked: true });
  }

  // Enter cleans, like the focused button. Closing the dialog runs close alone, which is neither
  // of the two answers: no mail and no cleaning.
  return (
    <Dialog
      title={titles[occasion]}
      size="small"
      onClose={close}
      onEnter={clean}
      footer={
        <>
          <Button onClick={goOn}>{occasion === 'mail' ? t('Envoyer sans nettoyer') : t('Non merci')}</Button>
          <Button autoFocus kind="primary" onClick={clean}>
            {t('Nettoyer le document…')}
          </Button>
        </>
      }
    >
      <p>{texts[occasion]}</p>
      <p className="hint">{hint}</p>
    </Dialog>
  );
}
