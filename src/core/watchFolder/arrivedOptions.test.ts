import { expect, test } from 'vitest';
import { type BatchSequence, DEFAULT_SEQUENCE, type SequenceSettings } from '../batch/sequence';
import { BUILTIN_PROFILES } from '../creationProfiles/builtinProfiles';
import { arrivedOptions, requireSequence, sequenceNotes } from './arrivedOptions';
import type { WatchSettings } from './watchSettings';

const [standard, other = standard] = BUILTIN_PROFILES;
const folder: WatchSettings = { enabled: true, input: '/in', output: '/out' };
const sequence = (settings: Partial<SequenceSettings>): BatchSequence => ({
  id: 's',
  name: 'Archives',
  protect: true,
  sign: true,
  saved: '',
  settings: { ...DEFAULT_SEQUENCE, ...settings },
});
const choices = { profile: other, profiles: BUILTIN_PROFILES, sequence: null };
const colors = { colorProfile: { kind: 'srgb' } } as const;
const mail = { isMade: true, archive: '3b' } as const;

test.each<[string, Partial<WatchSettings>, Parameters<typeof arrivedOptions>[2], object]>([
  ['a PDF gets no profile', { ocr: 'fra' }, { isMade: false }, { output: 'pdf', ocr: 'fra', profile: null }],
  ['an image does', { ocr: 'fra' }, { isMade: true }, { ocr: 'fra', profile: other }],
  ['a mail becomes an archive', colors, mail, { pdfa: '3b', colorProfile: null, profile: other }],
  ['the folder’s own level counts', { format: 'pdfa', pdfaLevel: '1b' }, mail, { pdfa: '1b' }],
  ['so does its standard', { format: 'pdfx', standard: 'USPTO' }, mail, { pdfa: null, standard: 'X-4' }],
  ['a text is no archive', { format: 'txt', ocr: 'fra' }, mail, { output: 'txt', ocr: 'fra', pdfa: null }],
  ['pictures are not read', { format: 'tif1', ocr: 'fra', web: true }, mail, { output: 'tif1', ocr: null, web: false }],
])('%s', (_, settings, pdf, expected) => {
  expect(arrivedOptions({ ...folder, ...settings }, choices, pdf)).toMatchObject(expected);
});

test('a sequence takes the place of the options, and its profile applies to PDFs too', () => {
  const chosen = { ...choices, profile: standard, sequence: sequence({ grayscale: true, profileId: other.id }) };
  const options = arrivedOptions({ ...folder, format: 'txt' }, chosen, { isMade: false });
  expect(options).toMatchObject({ output: 'pdf', grayscale: true, profile: other });
  expect(sequenceNotes(chosen.sequence)).toEqual([
    'séquence « Archives » : le mot de passe, la signature non appliqué(s) (jamais enregistrés)',
  ]);
});

test('a protection of the folder’s own profile is never silently missing', () => {
  const lost = { ...choices, profile: null };
  const gone = 'le profil de création choisi n’existe plus';
  expect(() => arrivedOptions(folder, lost, { isMade: true })).toThrow(gone);
  const own = { ...lost, sequence: sequence({ profileId: other.id }) };
  for (const [settings, chosen, isMade] of [
    [folder, lost, false],
    [{ ...folder, format: 'txt' }, lost, true],
    [folder, own, true],
  ] as const)
    expect(() => arrivedOptions(settings, chosen, { isMade })).not.toThrow();
});

test('nothing goes out without what a sequence would have done to it', () => {
  const settings = { ...folder, sequenceId: 's' };
  expect(() => requireSequence(settings, choices)).toThrow('la séquence choisie n’existe plus');
  const lost = { ...choices, sequence: sequence({ profileId: 'perdu' }) };
  expect(() => requireSequence(settings, lost)).toThrow('le profil de création de la séquence n’existe plus');
  const redact = { ...DEFAULT_SEQUENCE.redact, on: true };
  const text = { ...choices, sequence: sequence({ redact, output: 'txt' }) };
  expect(() => requireSequence(settings, text)).toThrow('la séquence demande un caviardage');
  expect(() => requireSequence(settings, { ...choices, sequence: sequence({ redact }) })).not.toThrow();
});

test('attached files fail where a sequence redacts and leaves them', () => {
  const redact = { ...DEFAULT_SEQUENCE.redact, on: true };
  const failsIf = (attachments: boolean) => {
    const chosen = { ...choices, sequence: sequence({ redact, sanitize: { attachments } }) };
    return arrivedOptions(folder, chosen, { isMade: false }).redact?.failsAttached;
  };
  expect([failsIf(false), failsIf(true)]).toEqual([true, false]);
});

test.each<[boolean, string, Partial<SequenceSettings>]>([
  [true, 'without recognition', {}],
  [true, 'searched before it is read', { ocr: 'fra', order: ['redact', 'ocr'] }],
  [false, 'read first', { ocr: 'fra' }],
])('whether a scan fails where a sequence redacts: %s, %s', (failsUnread, _, settings) => {
  const redact = { ...DEFAULT_SEQUENCE.redact, on: true };
  const chosen = { ...choices, sequence: sequence({ redact, ...settings }) };
  expect(arrivedOptions(folder, chosen, { isMade: false }).redact).toMatchObject({ failsUnread });
});
