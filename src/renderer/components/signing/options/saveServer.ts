import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { changeTimestampSettings, newServerId, type TimestampServer } from '../../../state/signing/signatureOptions';

interface TypedServer {
  name: string;
  url: string;
  username: string;
  /** Empty for the one that is stored. */
  password: string;
}

type Protect = (password: string, url: string) => Promise<string | null>;

const hostOf = (url: string) => /^https?:\/\/([^\s/]+)/i.exec(url.trim())?.[1]?.toLowerCase();

/** A password goes to the server that it was given for, and to no other. */
export const keptSecret = (former: TimestampServer | undefined, url: string) =>
  former && hostOf(former.url) === hostOf(url) ? former.secret : undefined;

/** Where the edited server stood, or at the end. Fails with a sentence, and then nothing is stored. */
export async function saveServer(edited: TimestampServer | undefined, typed: TypedServer, protect: Protect) {
  const url = typed.url.trim();
  const host = hostOf(url);
  if (!host) throw new Error(t('Adresse attendue : http://… ou https://…'));
  // A name and a password in the address would be stored with it as they are, and shown in messages.
  if (host.includes('@'))
    throw new Error(t('Écrivez l’identifiant et le mot de passe dans leurs champs, pas dans l’adresse.'));
  const id = edited?.id ?? newServerId();
  const name = typed.name.trim() || host;
  const username = typed.username.trim() || undefined;
  const protectedNow = username && typed.password ? await protectPassword(typed.password, url, protect) : undefined;

  changeTimestampSettings(settings => {
    const others = settings.servers.filter(server => server.id !== id);
    if (others.some(server => server.name.toLowerCase() === name.toLowerCase()))
      throw new Error(t('Un serveur porte déjà ce nom.'));
    const former = settings.servers.find(server => server.id === id);
    const secret = username && (protectedNow ?? keptSecret(former, url));
    const server = compact({ id, name, url, username, secret });
    const servers = former
      ? settings.servers.map(other => (other === former ? server : other))
      : [...settings.servers, server];
    return { ...settings, servers };
  });
}

async function protectPassword(password: string, url: string, protect: Protect) {
  const secret = await protect(password, url);
  if (secret) return secret;
  throw new Error(t('Windows ne peut pas chiffrer le mot de passe sur ce poste : il n’est pas enregistré.'));
}
