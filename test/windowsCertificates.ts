import { execFileSync } from 'node:child_process';
import { generateKeyPairSync, type KeyObject } from 'node:crypto';
import { expect } from 'vitest';

/** Wine signs wrongly with one in a hundred: those that have a part with a zero in front. */
export function rsaKey(): KeyObject {
  const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 });
  const { dp = '', dq = '', qi = '' } = privateKey.export({ format: 'jwk' });
  return [dp, dq, qi].every(part => Buffer.from(part, 'base64url').length === 128) ? privateKey : rsaKey();
}

/** Takes a certificate out of Windows again, and its key. */
export async function forgetOwn(own: string) {
  const [{ library }, { findOwn }, { keyPlace }] = await Promise.all([
    import('../src/main/tools/windows/calls/library'),
    import('../src/main/tools/windows/calls/certificates'),
    import('../src/main/tools/windows/calls/privateKey'),
  ]);
  const openKeys = library('advapi32.dll').func(
    'bool __stdcall CryptAcquireContextW(_Out_ uintptr_t *, str16 container, str16 provider, uint32 type, uint32 how)',
  );
  const { container, provider, type } = keyPlace(findOwn(own));
  expect(openKeys([0], container, provider, type, DELETE_KEYS)).toBe(true);
  removeFrom('My', own);
}
const DELETE_KEYS = 0x10;

/** Wine leaves those there that are deleted by `CertDeleteCertificateFromStore`. */
function removeFrom(store: string, thumbprint: string) {
  const place = `HKCU\\Software\\Microsoft\\SystemCertificates\\${store}\\Certificates\\${thumbprint}`;
  execFileSync('reg', ['delete', place, '/f']);
}

/** The same for an authority that came along with a certificate. */
export const forgetAuthority = (thumbprint: string) => removeFrom('CA', thumbprint);
