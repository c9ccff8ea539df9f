import { existsSync } from 'node:fs';
import type { DirectoryPerson } from '../../../core/signing/directory';
import { isRecord } from '../../../shared/json';
import { t } from '../../i18n';
import { runTool } from '../../tools/runTool';
import { errorOf } from '../../tools/toolAnswer';
import { toolUserError } from '../../tools/toolError';
import { toolPath } from '../../tools/toolPath';
import { tryCertificate } from '../certificates/certificate';

const LIMIT_MS = 60_000;
const ENCRYPTED_PORT = ':636';

/** Finds people with certificates, by name or e-mail address, with the rights of the user's Windows session. */
export async function ldapSearch(server: string, base: string, query: string, exe = toolPath()) {
  if (process.platform !== 'win32' && !existsSync(exe))
    throw new Error(t('Recherche dans un annuaire : Windows seulement.'));
  const { path, isEncrypted } = ldapPath(server, base);
  const options = { env: { OSTREL_LDAP_FILTER: ldapFilter(query) }, timeout: LIMIT_MS, exe };
  const { code, data } = await runTool('annuaire', ['--chemin', path, '--ssl', isEncrypted ? '1' : '0'], options).catch(
    error => {
      throw toolUserError(error);
    },
  );
  if (code !== 0) throw new Error(ldapErrorMessage(errorOf(data).trim()));
  return (Array.isArray(data) ? data : [data]).flatMap(readPerson);
}

/** As Windows names a place in a directory. */
function ldapPath(server: string, base: string) {
  const isEncrypted = /^\s*ldaps:\/\//i.test(server);
  const host = server
    .trim()
    .replace(/^ldaps?:\/\//i, '')
    .replace(/\/+$/, '');
  if (!host || /[\s"'`$]/.test(host))
    throw new Error(t('Adresse de l’annuaire invalide (exemple : annuaire.mairie.fr ou ldaps://annuaire.mairie.fr).'));
  const port = isEncrypted && !/:\d+$/.test(host) ? ENCRYPTED_PORT : '';
  const place = base.trim();
  return { path: `LDAP://${host}${port}${place && `/${place}`}`, isEncrypted };
}

function ldapFilter(query: string) {
  // RFC 4515: what is typed is looked for as it stands.
  const text = query.trim().replace(/[\\*()\0]/g, letter => `\\${letter.charCodeAt(0).toString(16).padStart(2, '0')}`);
  if (!text) throw new Error(t('Indiquez un nom ou une adresse e-mail à rechercher.'));
  return `(|(mail=${text})(cn=*${text}*)(displayName=*${text}*)(sn=${text}*))`;
}

function readPerson(found: unknown): DirectoryPerson[] {
  const { name, mail, certs } = isRecord(found) ? found : {};
  const certificates = [certs]
    .flat()
    .flatMap(text => (typeof text === 'string' && tryCertificate(Buffer.from(text, 'base64'))?.der) || []);
  return certificates.length ? [{ name: String(name ?? ''), mail: String(mail ?? ''), certificates }] : [];
}

/** The system speaks English or French, with one apostrophe or the other. */
function ldapErrorMessage(message: string) {
  if (/server is not operational|serveur n.est pas op/i.test(message))
    return t('Annuaire injoignable : vérifiez son adresse et la connexion au réseau.');
  if (/invalid dn syntax|syntaxe de dn/i.test(message))
    return t('Base de recherche invalide (exemple : ou=Personnes,dc=mairie,dc=fr).');
  if (/no such object|objet n.existe pas/i.test(message)) return t('Base de recherche introuvable dans cet annuaire.');
  if (/logon failure|nom d.utilisateur ou mot de passe/i.test(message))
    return t('L’annuaire refuse l’accès avec cette session Windows.');
  if (/(size|administrative) limit|(taille|administrative) limite|limite (de taille|administrative)/i.test(message))
    return t('Trop de personnes correspondent : indiquez un nom plus précis, ou une adresse e-mail.');
  return t('Recherche dans l’annuaire impossible : {x}', { x: message });
}
