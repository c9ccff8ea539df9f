import { expect, test } from 'vitest';
import { scriptsFolder } from './browserArguments';

const WINDOWS = { APPDATA: 'C:\\Users\\a\\AppData\\Roaming', LOCALAPPDATA: 'C:\\Users\\a\\AppData\\Local' };

test.each([
  ['C:\\Users\\a\\AppData\\Roaming\\Ostrel PDF', WINDOWS, 'C:\\Users\\a\\AppData\\Local\\Ostrel PDF'],
  ['H:\\Ostrel PDF', { ...WINDOWS, APPDATA: 'H:\\' }, 'C:\\Users\\a\\AppData\\Local\\Ostrel PDF'],
  ['D:\\trial', WINDOWS, 'D:\\trial'],
  ['/home/a/.config/Ostrel PDF', {}, '/home/a/.config/Ostrel PDF'],
])('scripts kept for the profile %s stay on this computer', (profile, env, expected) => {
  expect(scriptsFolder(profile, env)).toBe(expected);
});
