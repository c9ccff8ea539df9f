/*
 * Asks how a filled-in form comes back, by e-mail or to a web address, and what the button says.
 * What is typed stays in local state and is checked only when the answer is given: a valid address
 * goes to onApply as a full URL, an invalid one sets an error instead. The dialog changes no
 * document itself.
 */
import { useState } from 'react';
import { normalizeUrl } from '../../../../core/document/addresses';
import type { SubmitFormat } from '../../../../core/forms/actions/formAction';
import { t } from '../../../i18n';
import { Field, optionsOf, RadioGroup, Select } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';

export interface DistributeChoice {
  /** Of a web server, or "mailto:" with an address. */
  url: string;
  format: SubmitFormat;
  label: string;
}

interface DistributeDialogProps {
  /** Of the button that is there already: it is changed. */
  present: DistributeChoice | undefined;
  onApply(choice: DistributeChoice): void;
  onClose(): void;
}

const FORMATS = optionsOf<SubmitFormat>({
  xfdf: 'XFDF',
  fdf: 'FDF',
  html: t('Formulaire web (HTML)'),
  pdf: t('Le PDF rempli'),
});

const MAIL = /^mailto:/i;

/** The full address, or nothing if it is none of that kind. */
function addressOf(typed: string, byMail: boolean) {
  // The input shows a mail address without "mailto:", so the prefix tested below comes from
  // normalizeUrl unless it was typed.
  const url = normalizeUrl(typed) ?? '';
  return (byMail ? /^mailto:[^@]+@[^@]+\.[^@]+$/i : /^https?:/i).test(url) && url;
}

export function DistributeDialog({ present, onApply, onClose }: DistributeDialogProps) {
  // A new button starts with e-mail; an existing one starts with the kind its URL has.
  const [byMail, setByMail] = useState(!present || MAIL.test(present.url));
  const [address, setAddress] = useState(present?.url.replace(MAIL, '') ?? '');
  // The format of a mail button is not taken over: after a switch to a web address, the list
  // starts at XFDF.
  const [format, setFormat] = useState<SubmitFormat>(present && !byMail ? present.format : 'xfdf');
  const [label, setLabel] = useState(present?.label ?? t('Envoyer le formulaire'));
  const [error, setError] = useState('');

  function apply() {
    const url = addressOf(address, byMail);
    // By e-mail the format is "pdf", whatever was chosen in the list before. A label of spaces
    // only falls back to the default one.
    if (url) onApply({ url, format: byMail ? 'pdf' : format, label: label.trim() || t('Envoyer') });
    else setError(byMail ? t('Adresse e-mail invalide.') : t('Adresse web attendue : https://…'));
  }

  return (
    <Dialog
      title={t('Préparer la distribution')}
      onClose={onClose}
      answer={{ label: present ? t('Modifier le bouton') : t('Ajouter le bouton'), give: apply }}
    >
      <p>
        {present
          ? t('La dernière page a déjà un bouton d’envoi : il prend ce que vous choisissez ici.')
          : t(
              'Un bouton est ajouté en bas de la dernière page : la personne qui remplit le formulaire clique dessus pour vous le renvoyer.',
            )}
      </p>
      <RadioGroup
        label={t('Retour du formulaire')}
        value={byMail}
        options={[
          { value: true, label: t('Par e-mail (formulaire rempli en pièce jointe)') },
          { value: false, label: t('Vers une adresse web') },
        ]}
        onChange={byMail => {
          setByMail(byMail);
          // The error was worded for the other kind of address. The typed address itself is kept.
          setError('');
        }}
      />
      <Field
        label={byMail ? t('Adresse e-mail de retour') : t('Adresse web qui reçoit les données')}
        hint={
          byMail
            ? t('La personne qui remplit le formulaire a besoin d’une messagerie sur son poste.')
            : t('À cette adresse, un serveur doit recevoir les données.')
        }
        error={error}
      >
        <input
          autoFocus
          type="text"
          inputMode={byMail ? 'email' : 'url'}
          placeholder={byMail ? 'accueil@mairie.exemple.fr' : 'https://…'}
          value={address}
          onChange={event => setAddress(event.target.value)}
        />
      </Field>
      {!byMail && <Select label={t('Données envoyées')} value={format} options={FORMATS} onChange={setFormat} />}
      <Field label={t('Libellé du bouton')}>
        <input value={label} onChange={event => setLabel(event.target.value)} />
      </Field>
    </Dialog>
  );
}
