import { programOutput } from './programOutput';

/** Windows encrypts with a key of the user's account, which it keeps itself. */
export const protectForUser = (bytes: Buffer) => protectData('Protect', bytes);
export const unprotectForUser = (bytes: Buffer) => protectData('Unprotect', bytes);

/**
 * The bytes go through the console's own streams only: command lines can be read by others, and a workstation may keep
 * a record of the scripts that PowerShell runs and of what they answer.
 */
async function protectData(action: 'Protect' | 'Unprotect', bytes: Buffer) {
  const script = [
    "$ErrorActionPreference = 'Stop'",
    'Add-Type -AssemblyName System.Security',
    '$bytes = [Convert]::FromBase64String([Console]::In.ReadToEnd())',
    `$result = [Security.Cryptography.ProtectedData]::${action}($bytes, $null, 'CurrentUser')`,
    '[Console]::Out.Write([Convert]::ToBase64String($result))',
  ].join('; ');
  const shell = `${process.env.SystemRoot}\\System32\\WindowsPowerShell\\v1.0\\powershell.exe`;
  const options = ['-NoProfile', '-NonInteractive', '-Command', script];
  return Buffer.from(await programOutput(shell, options, bytes.toString('base64')), 'base64');
}
