import { expect, test } from 'vitest';
import type { PrintSettings } from '../../bridge/printWindow';
import { DEFAULT_PROFILE, type PrintProfile } from '../../core/printProfiles/printProfile';
import { draftOf, isEdited, type ProfilesDraft, rebased, withProfile } from './profilesDraft';

/** "a b:2*" has two profiles, of which the second is the default one and reduces pictures to 2. */
function settings(list: string): PrintSettings {
  const entries = list.split(' ').map(entry => /^(\w+)(?::(\d+))?(\*?)$/.exec(entry) ?? []);
  const profiles = entries.map(([, id = '', dpi = '0']) => ({ ...DEFAULT_PROFILE, id, name: id, dpi: Number(dpi) }));
  const [, defaultId = profiles[0]?.id ?? ''] = entries.find(([, , , mark]) => mark) ?? [];
  return {
    profiles: profiles as unknown as PrintProfile[],
    defaultId,
    cloud: {},
    documents: '',
    passwordsStored: true,
  };
}
const shown = ({ edited: { profiles, defaultId } }: ProfilesDraft) =>
  profiles.map(({ id, dpi }) => `${id}${dpi ? `:${dpi}` : ''}${id === defaultId ? '*' : ''}`).join(' ');

/** What was changed here: the profiles as they are there, but for those that differ from before. */
function draft(before: string, after: string): ProfilesDraft {
  const stored = settings(before);
  const { profiles, defaultId } = settings(after);
  const same = (profile: PrintProfile) =>
    stored.profiles.find(({ id, dpi }) => id === profile.id && dpi === profile.dpi) ?? profile;
  return { stored, edited: { profiles: profiles.map(same), defaultId } };
}

test.each([
  ['nothing was changed here', 'a* b', 'a* b', 'a b:3* c', 'a b:3* c'],
  ['a change here stays', 'a* b', 'a* b:2', 'a:3* b', 'a:3* b:2'],
  ['a new one here, a new one there', 'a*', 'a* b', 'a* c', 'a* b c'],
  ['deleted here', 'a* b', 'a*', 'a* b:3', 'a*'],
  ['deleted there', 'a* b c', 'a* b c:2', 'a*', 'a* c:2'],
  ['the default one of here was deleted there', 'a* b', 'a b*', 'a* c', 'a* c'],
  ['the last one of here was deleted there', 'a* b', 'b*', 'a*', 'a*'],
  ['saved from here already', 'a*', 'a* b', 'a* b', 'a* b'],
])('profiles saved elsewhere: %s', (_, before, after, there, result) => {
  expect(shown(rebased(draft(before, after), settings(there)))).toBe(result);
});

test('a profile renamed there keeps its new name, and what was changed of it here', () => {
  const now = settings('a* b');
  now.profiles[1] = { ...(now.profiles[1] as PrintProfile), name: 'Facture' };
  const { edited } = rebased(draft('a* b', 'a* b:2'), now);
  expect(edited.profiles[1]).toMatchObject({ name: 'Facture', dpi: 2 });
});

test('what was changed here counts as changed until it is stored', () => {
  const before = draftOf(settings('a* b'));
  const changed = { ...DEFAULT_PROFILE, id: 'b' };
  const edited = withProfile(before.edited, changed);
  expect([before, { ...before, edited }].map(isEdited)).toEqual([false, true]);
  const stored = { ...before.stored, profiles: edited.profiles };
  expect(isEdited(rebased({ stored, edited }, settings('a* b')))).toBe(false);
});
