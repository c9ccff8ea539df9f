import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';

/** In ms: a busy workstation takes some seconds to start PowerShell. */
const LIMIT = 20_000;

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
  const shell = spawn(
    `${process.env.SystemRoot}\\System32\\WindowsPowerShell\\v1.0\\powershell.exe`,
    ['-NoProfile', '-NonInteractive', '-Command', script],
    { stdio: ['pipe', 'pipe', 'ignore'], windowsHide: true, timeout: LIMIT },
  );
  shell.stdin.on('error', () => {}); // The exit code tells it.
  shell.stdin.end(bytes.toString('base64'));
  const [answer, [code]] = await Promise.all([text(shell.stdout), once(shell, 'close')]);
  if (code !== 0) throw new Error(`PowerShell: ${code}`);
  return Buffer.from(answer, 'base64');
}
