import { expect, onTestFinished, test, vi } from 'vitest';

test.each([
  ['fr', 'Vue à l’ouverture', 'eye'],
  ['fr', 'Ouverture du document', 'file'],
  ['fr', 'SÉCURITÉ', 'lock'],
  ['fr', '', 'dot'],
  ['en', 'Password', 'lock'],
  ['de', 'Wasserzeichen', 'stamp'],
])('in %s the heading "%s" gets the icon %s', async (language, title, icon) => {
  vi.resetModules();
  localStorage.setItem('ostrel.langue', language);
  onTestFinished(() => localStorage.clear());
  expect((await import('./SectionBadge')).sectionIcon(title)).toBe(icon);
});
