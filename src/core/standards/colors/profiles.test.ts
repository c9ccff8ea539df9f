import { expect, test } from 'vitest';
import { bytesToNumber, latin1, latin1Bytes } from '../../pdf/strings';
import { cmykToLab, labToCmyk } from './conversion';
import { iccProfile, textDescription } from './iccProfile';
import { olderProfile } from './olderProfile';
import { cmykProfile, srgbProfile } from './ownProfiles';
import { readIcc } from './readIcc';

type Inks = Parameters<typeof cmykToLab>;

test('our profiles are read as what they are, and their curves are stored once', () => {
  const srgb = srgbProfile();
  expect(srgb).toHaveLength(2528);
  expect(readIcc(srgb)).toEqual({
    space: 'RGB',
    components: 3,
    deviceClass: 'mntr',
    description: 'sRGB IEC61966-2.1 (Ostrel PDF)',
  });
  const tags = new DataView(srgb.buffer, 132);
  expect([6, 7, 8].map(tag => tags.getUint32(12 * tag + 4))).toEqual([468, 468, 468]);

  const cmyk = cmykProfile();
  expect(cmyk).toHaveLength(79280);
  expect(readIcc(cmyk)).toEqual({
    space: 'CMYK',
    components: 4,
    deviceClass: 'prtr',
    description: 'CMJN simple (Ostrel PDF)',
  });
});

test('inks are seen as readers show them, and colours of screens are printed with the fewest', () => {
  const seen: [Inks, number[]][] = [
    [
      [0, 0, 0, 0],
      [100, 0, 0],
    ],
    // #00aeef and #231f20
    [
      [1, 0, 0, 0],
      [66.2, -20.6, -43.7],
    ],
    [
      [0, 0, 0, 1],
      [12.2, 2.2, 0],
    ],
  ];
  const whole = (lab: readonly number[]) => lab.map(part => Math.round(part) || 0);
  for (const [inks, lab] of seen) expect(whole(cmykToLab(...inks))).toEqual(whole(lab));
  const printed = [
    [
      [100, 0, 0],
      [0, 0, 0, 0],
    ],
    [
      [0, 0, 0],
      [0, 0, 0, 1],
    ],
    // Red
    [
      [54.3, 80.8, 69.9],
      [0, 1, 1, 0],
    ],
  ] as [[number, number, number], Inks][];
  for (const [lab, inks] of printed) {
    labToCmyk(...lab).forEach((ink, index) => void expect(ink).toBeCloseTo(inks[index] ?? Number.NaN, 2));
  }
});

const profile = (deviceClass: string, space: string, ...descriptions: Uint8Array[]) =>
  iccProfile(
    deviceClass,
    space,
    'Lab ',
    descriptions.map(element => ['desc', element]),
  );

const inLanguages = (...texts: string[]) => {
  const start = 16 + 12 * texts.length;
  const bytes = new Uint8Array(start + 2 * texts.join('').length);
  const view = new DataView(bytes.buffer);
  bytes.set(latin1Bytes('mluc'));
  let at = start;
  for (const [index, text] of texts.entries()) {
    view.setUint32(16 + 12 * index + 4, 2 * text.length);
    view.setUint32(16 + 12 * index + 8, at);
    for (const letter of text) {
      view.setUint16(at, letter.charCodeAt(0));
      at += 2;
    }
  }
  return bytes;
};

test.each([
  [profile('prtr', 'CMYK', textDescription('Coated FOGRA39')), 'Coated FOGRA39'],
  [profile('prtr', 'CMYK', inLanguages('Couché', 'Coated')), 'Couché'],
  [profile('mntr', 'GRAY', latin1Bytes('text        '), textDescription('Gris')), 'Gris'],
  [profile('mntr', 'RGB '), 'Profil ICC'],
  // Cut off before the description.
  [profile('mntr', 'RGB ', textDescription('sRGB')).subarray(0, 150), 'Profil ICC'],
])('a profile is called by its description (%#)', (bytes, name) => {
  expect(readIcc(bytes).description).toBe(name);
});

test.each([
  [srgbProfile().subarray(0, 131), 'Ce fichier n’est pas un profil de couleur ICC.'],
  [new Uint8Array(500), 'Ce fichier n’est pas un profil de couleur ICC.'],
  [profile('scnr', 'RGB '), 'Ce profil n’est ni un profil d’écran ni un profil d’impression.'],
  [profile('abst', 'Lab '), 'Profil de couleur Lab non pris en charge : un profil RVB, CMJN ou gris est attendu.'],
])('what can’t be an output profile is refused (%#)', (bytes, message) => {
  expect(() => readIcc(bytes)).toThrow(message);
});

test('a newer profile is written as an older one, its formula as a list of values', () => {
  // That of screens, up to black and above
  const formula = [2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045];
  const element = new DataView(new ArrayBuffer(12 + 4 * formula.length));
  new Uint8Array(element.buffer).set(latin1Bytes('para'));
  element.setUint16(8, 3);
  for (const [index, value] of formula.entries()) element.setInt32(12 + 4 * index, Math.round(value * 65536));
  const curves = ['rTRC', 'gTRC', 'bTRC'].map(tag => [tag, new Uint8Array(element.buffer)] as const);
  const newer = iccProfile('mntr', 'RGB ', 'XYZ ', [['desc', inLanguages('Écran')], ...curves]);

  const older = olderProfile(newer) ?? new Uint8Array();
  expect(readIcc(older)).toMatchObject({ space: 'RGB', description: 'Ecran' });
  const valuesOf = (profile: Uint8Array) => {
    const start = latin1(profile).indexOf('curv') + 12;
    return Array.from({ length: 1024 }, (_, index) => bytesToNumber(profile, start + 2 * index, start + 2 * index + 2));
  };
  const screen = valuesOf(srgbProfile());
  const differences = valuesOf(older).map((value, index) => Math.abs(value - (screen[index] ?? 0)));
  expect(Math.max(...differences)).toBeLessThan(10);
  expect(olderProfile(cmykProfile())).toBeUndefined();
});
