import type { ApprovedIdentity } from '../../core/signing/report';
import { lineOrNone } from '../../shared/json';
import { t } from '../i18n';
import type { Dialogs, ShellWindow } from '../shell/shell';

/** Named in the question; the others are counted. */
const MOST_NAMED = 5;

/** A name can be any text, and must not look like another fingerprint. */
const inOneLine = (text: string) => lineOrNone(text, 100) ?? '';

function question(asRoot: boolean, areSeveral: boolean) {
  if (asRoot)
    return areSeveral
      ? t('Approuver ces racines, et tous les certificats qu’elles ont émis ?')
      : t('Approuver cette racine, et tous les certificats qu’elle a émis ?');
  return areSeveral
    ? t('Approuver ces identités, et reconnaître leurs signatures sur ce poste ?')
    : t('Approuver cette identité, et reconnaître ses signatures sur ce poste ?');
}

/** No page makes anybody trusted by itself, whatever a document has made of it. */
export async function mayTrust(
  dialogs: Pick<Dialogs, 'message'>,
  window: ShellWindow | null,
  identities: readonly ApprovedIdentity[],
  asRoot: boolean,
) {
  const others = identities.length - MOST_NAMED;
  const named = identities
    .slice(0, MOST_NAMED)
    .map(({ name, issuer, fingerprint }) =>
      [
        inOneLine(name),
        t('émis par {issuer}', { issuer: inOneLine(issuer) || '?' }),
        `${t('empreinte SHA-256 :')} ${fingerprint}`,
      ].join('\n'),
    );
  const pressed = await dialogs.message(window, {
    kind: 'question',
    title: t('Identités approuvées'),
    message: question(asRoot, identities.length > 1),
    detail: [
      ...named,
      ...(others > 0 ? [t('… et {n} autre(s)', { n: others })] : []),
      t(
        'N’importe qui peut créer un certificat à ce nom : comparez d’abord l’empreinte avec celle que son titulaire vous lit au téléphone.',
      ),
    ].join('\n\n'),
    buttons: [t('Approuver'), t('Annuler')],
  });
  return pressed === 0;
}
