import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { t } from '../i18n';
import { note } from '../journal/journal';
import { keyringKey } from './keyring';

/** Secrets that only this program can read again, for the same user of the same computer. */
export interface ProtectedStorage {
  /** May ask the user to unlock his keyring, as the others do. */
  isAvailable(): Promise<boolean>;
  /** The protected form, to be kept anywhere; null where the system has no protected storage. */
  protect(secret: string): Promise<string | null>;
  /** Fails with a sentence for the user when the form is damaged or comes from elsewhere. */
  read(protectedForm: string): Promise<string>;
}

export interface Protection {
  protect(secret: Buffer): Promise<Buffer>;
  unprotect(bytes: Buffer): Promise<Buffer>;
}

const windowsProtection: Protection = {
  protect: async secret => (await import('./windows/protection')).protectForUser(secret),
  unprotect: async bytes => (await import('./windows/protection')).unprotectForUser(bytes),
};

const systemProtection = () => (process.platform === 'win32' ? windowsProtection : keyProtection(keyringKey));

export function createProtectedStorage({ protect, unprotect } = systemProtection()): ProtectedStorage {
  const storage: ProtectedStorage = {
    isAvailable: async () => (await storage.protect('?')) !== null,
    async protect(secret) {
      try {
        return (await protect(Buffer.from(secret))).toString('base64');
      } catch (error) {
        note('AVERT', 'secrets', 'Stockage protégé indisponible', String(error));
        return null;
      }
    },
    async read(protectedForm) {
      try {
        return (await unprotect(Buffer.from(protectedForm, 'base64'))).toString();
      } catch (cause) {
        throw new Error(t('Le mot de passe enregistré ne peut pas être relu sur ce poste : saisissez-le de nouveau.'), {
          cause,
        });
      }
    },
  };
  return storage;
}

const CIPHER = 'aes-256-gcm';
/** In bytes. */
const NONCE = 12;
const SEAL = { authTagLength: 16 };

/** Nonce, seal and encrypted text, in this order. The key is asked for each time: it stays where it is safe. */
export function keyProtection(readKey: () => Promise<Buffer>): Protection {
  // Requests that come together share the answer: each would make a key, or ask the user to unlock his keyring.
  let asked: Promise<Buffer> | undefined;
  const key = () => {
    asked ??= readKey().finally(() => {
      asked = undefined;
    });
    return asked;
  };
  return {
    async protect(secret) {
      const nonce = randomBytes(NONCE);
      const cipher = createCipheriv(CIPHER, await key(), nonce, SEAL);
      const encrypted = [cipher.update(secret), cipher.final()];
      return Buffer.concat([nonce, cipher.getAuthTag(), ...encrypted]);
    },
    async unprotect(bytes) {
      const textAt = NONCE + SEAL.authTagLength;
      const decipher = createDecipheriv(CIPHER, await key(), bytes.subarray(0, NONCE), SEAL);
      decipher.setAuthTag(bytes.subarray(NONCE, textAt));
      return Buffer.concat([decipher.update(bytes.subarray(textAt)), decipher.final()]);
    },
  };
}
