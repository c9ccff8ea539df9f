import { expect, test } from 'vitest';
import { findBrowser } from './findBrowser';

const windows = { ProgramFiles: 'C:\\Program Files', LocalAppData: 'C:\\Users\\Léa\\AppData\\Local' };
const edge = 'C:\\Program Files\\Microsoft\\Edge\\Application\\msedge.exe';
const ownChrome = 'C:\\Users\\Léa\\AppData\\Local\\Google\\Chrome\\Application\\chrome.exe';

test.each<[string, NodeJS.ProcessEnv, NodeJS.Platform, string[], string]>([
  [
    'the setting wins',
    { OSTREL_BROWSER: '/opt/b', PATH: '/usr/bin' },
    'linux',
    ['/usr/bin/chromium', '/opt/b'],
    '/opt/b',
  ],
  ['Chromium before Chrome', { PATH: '/a:/b' }, 'linux', ['/a/google-chrome', '/b/chromium'], '/b/chromium'],
  ['outside PATH', { PATH: '' }, 'linux', ['/opt/google/chrome/chrome'], '/opt/google/chrome/chrome'],
  ['on Windows, of one user only', windows, 'win32', [edge, ownChrome], ownChrome],
])('finds the browser: %s', (_case, env, platform, installed, found) => {
  expect(findBrowser(env, platform, path => installed.includes(path))).toBe(found);
});

test('says what to do when there is none', () => {
  expect(() => findBrowser({ PATH: '/usr/bin' }, 'linux', () => false)).toThrow('Installez Chromium');
  expect(() => findBrowser({ OSTREL_BROWSER: '/gone' }, 'linux', path => path !== '/gone')).toThrow('« /gone »');
});
