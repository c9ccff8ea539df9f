import { t } from '../i18n';
import type { EnvelopeRequest, Opening } from './envelope';
import { ownMention, sizeLabel } from './pieceLine';

/**
 * The letter that goes with an envelope: it says how to open it, and never holds the password. What an encrypted
 * envelope hides, its letter doesn't tell either: mail is read on its way.
 */
export function envelopeMailBody(request: EnvelopeRequest, opening: Opening, signed: boolean): string {
  const sender = request.sender.trim();
  const unlocking = {
    password: t(
      '  2. Saisissez le mot de passe : il vous est communiqué à part (téléphone, SMS), jamais dans ce message.',
    ),
    certificate: t(
      '  2. Le document est chiffré pour votre certificat : votre lecteur PDF vous demande votre carte, clé ou fichier de certificat.',
    ),
    none: undefined,
  }[opening];
  return [
    t('Bonjour,'),
    '',
    ...(unlocking ? [t('Vous trouverez ci-joint une enveloppe sécurisée (fichier PDF).')] : contents(request)),
    '',
    t('Pour l’ouvrir :'),
    t(
      '  1. Enregistrez la pièce jointe, puis ouvrez-la avec un lecteur PDF (Ostrel PDF, par exemple), pas dans un navigateur.',
    ),
    ...(unlocking ? [unlocking] : []),
    t('  {n}. Affichez le volet des pièces jointes (icône du trombone), puis ouvrez ou enregistrez chaque fichier.', {
      n: unlocking ? 3 : 2,
    }),
    ...(signed && !unlocking
      ? ['', t('Les documents PDF joints sont signés numériquement : votre lecteur PDF en montre la validité.')]
      : []),
    '',
    t('Cordialement,'),
    ...(sender ? [sender] : []),
  ].join('\n');
}

function contents({ title, message, files }: EnvelopeRequest): string[] {
  return [
    title.trim()
      ? t('Vous trouverez ci-joint une enveloppe sécurisée (fichier PDF) : « {title} ».', { title: title.trim() })
      : t('Vous trouverez ci-joint une enveloppe sécurisée (fichier PDF).'),
    ...(message.trim() ? ['', message.trim()] : []),
    '',
    t('Elle contient {n} pièce(s) :', { n: files.length }),
    ...files.map(file => `  - ${file.name} (${sizeLabel(file.bytes.length)})${ownMention(file)}`),
  ];
}
