/*
 * Asks which pages of the open document go into a mail attachment and what that attachment is
 * called, then hands both to the caller. The page list, a possible refusal and the final name are
 * derived at each render from two pieces of local state, the page choice and the typed text.
 * Nothing is built or sent here: the answer button calls `onSend`, while `work` is passed on to
 * the dialog and its fields.
 */
import { useState } from 'react';
import { chosenPages, type PageChoice } from '../../../core/pages/pageChoice';
import { withoutPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { Field } from '../kit/controls/fields';
import { PageFields } from '../kit/controls/PageFields';
import { Dialog } from '../kit/dialogs/Dialog';
import { Section } from '../kit/dialogs/Section';
import { type DialogWork, WorkFields } from '../kit/dialogs/useDialogWork';
import type { MailChoice } from './sendByMail';

interface SendMailDialogProps {
  /** The document's file name. */
  title: string;
  pageCount: number;
  /** Pages count from 1 here. */
  currentPage: number;
  /**
   * Count from 1 too, like `currentPage`.
   */
  selectedPages: readonly number[];
  dirty: boolean;
  redactedPages: number;
  work: DialogWork;
  onSend(choice: MailChoice): void;
  onClose(): void;
}

/** Which pages go into a new message, and under which name. */
export function SendMailDialog(props: SendMailDialogProps) {
  const { title, pageCount, currentPage, selectedPages, dirty, redactedPages, work, onSend, onClose } = props;
  // Two or more selected pages preset the selection; a single one still starts with the whole
  // document. These are initial values: props that change while the dialog is open do not reset
  // what the user chose.
  const [choice, setChoice] = useState<PageChoice>({
    which: selectedPages.length > 1 ? 'selected' : 'all',
    range: `1-${pageCount}`,
    parity: 'all',
  });
  const [typed, setTyped] = useState(withoutPdf(title));
  const offer = { pageCount, current: currentPage, selected: selectedPages };
  const { pages, refusal } = chosenPages(choice, offer);
  // Trimmed twice, since a space can stand before the extension: "Devis .pdf " becomes "Devis
  // .pdf", then "Devis ", then "Devis". If nothing is left, the answer is refused.
  const name = withoutPdf(typed.trim()).trim();

  return (
    <Dialog
      title={t('Envoyer par e-mail')}
      onClose={onClose}
      work={work}
      answer={{
        label: t('Envoyer'),
        // `MailChoice` wants the pages in their order, so [3, 1, 3] leaves as [1, 3]. The
        // comparison is needed because a bare `sort` would put 10 before 2.
        give: () => onSend({ pages: [...new Set(pages)].sort((a, b) => a - b), name: `${name}.pdf` }),
        refusal: refusal ?? (!name && t('Donnez un nom au fichier joint.')),
      }}
    >
      <WorkFields work={work}>
        <Section icon="file" title={t('Pages jointes')}>
          <PageFields
            label={t('Pages jointes')}
            offer={offer}
            value={choice}
            onChange={change => setChoice({ ...choice, ...change })}
            choices={{
              all: t('Tout le document ({pageCount} page(s))', { pageCount }),
              current: true,
              selected: true,
              range: true,
            }}
            rangeLabel={t('Pages à joindre')}
          />
        </Section>
        <Section icon="attach" title={t('Pièce jointe')}>
          <Field label={t('Nom du fichier joint')}>
            <input type="text" autoFocus value={typed} onChange={({ target }) => setTyped(target.value)} />
          </Field>
          <p className="hint">
            {dirty && t('Le document est joint avec ses modifications, sans enregistrer votre fichier. ')}
            {redactedPages > 0 && t('Les zones à caviarder sont appliquées dans la pièce jointe. ')}
            {t('Votre messagerie ouvre un nouveau message : choisissez le destinataire, puis envoyez.')}
          </p>
        </Section>
      </WorkFields>
    </Dialog>
  );
}
