const HANDLER = new TextEncoder().encode('/Adobe.PubSec');

/** A file that only talks of such encryption looks so too: ask once it has failed to open. */
export function looksCertificateEncrypted(bytes: Uint8Array) {
  const [slash = 0] = HANDLER;
  for (let at = bytes.indexOf(slash); at >= 0; at = bytes.indexOf(slash, at + 1)) {
    if (HANDLER.every((byte, offset) => bytes[at + offset] === byte)) return true;
  }
  return false;
}
