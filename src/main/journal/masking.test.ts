import { expect, test } from 'vitest';
import { maskPrivate, privateHomes } from './masking';

const WINDOWS = 'C:\\Users\\Compta Paris\\';
const LINUX = '/home/élise';

test.each([
  [WINDOWS, 'C:/Users/Compta Paris/x', '%USERPROFILE%/x'],
  [WINDOWS, 'c:\\users\\compta paris\\x', '%USERPROFILE%\\x'],
  [WINDOWS, 'file:///C:/Users/Compta%20Paris/x', 'file:///%USERPROFILE%/x'],
  [WINDOWS, '"C:\\\\Users\\\\Compta Paris\\\\x"', '"%USERPROFILE%\\\\x"'],
  ['C:\\Users\\Compta', 'C:\\Users\\Comptable', '%USERPROFILE%ble'],
  ['C:\\', 'C:\\x', 'C:\\x'],
  [LINUX, '/home/élise/x et /HOME/Élise', '%USERPROFILE%/x et %USERPROFILE%'],
  [LINUX, 'file:///home/%C3%A9lise/x', 'file://%USERPROFILE%/x'],
  [LINUX, '/media/élise/CLÉ/x.pdf', '/media/%USERNAME%/CLÉ/x.pdf'],
  [LINUX, 'https://élise:motdepasse@example.org/x?a=b@c', 'https://***@example.org/x?a=b@c'],
  [LINUX, 'https://example.org/x?id=5&access_token=abc&p=2', 'https://example.org/x?id=5&access_token=***&p=2'],
  [
    LINUX,
    `http://ostrel.localhost/a.html?view=${'3f'.repeat(16)}&reprise=1:2:3`,
    'http://ostrel.localhost/a.html?view=***&reprise=1:2:3',
  ],
  [LINUX, 'outil --password="a b" x.pdf {"password": "a b"}', 'outil --password=*** x.pdf {"password": ***}'],
  [LINUX, 'Command failed: outil ouvre sésame x.pdf\nerreur 2', 'Command failed: outil …\nerreur 2'],
  [
    LINUX,
    'Unexpected token = in JSON, article=5, jean@example.org',
    'Unexpected token = in JSON, article=5, jean@example.org',
  ],
])('home %s: %s', (home, text, expected) => expect(maskPrivate([home])(text)).toBe(expected));

test.each([
  [
    'C:\\Users\\Compta Paris',
    'c:\\Users\\COMPTA~1\\AppData\\Local\\Temp',
    ['C:\\Users\\Compta Paris', 'c:\\Users\\COMPTA~1'],
  ],
  ['C:\\Users\\compta\\', 'C:\\Users\\Compta\\AppData\\Local\\Temp', ['C:\\Users\\compta']],
  ['/nowhere/élise', '/tmp', ['/nowhere/élise']],
])('the ways to %s', (home, temporary, expected) => expect(privateHomes(home, temporary)).toEqual(expected));
