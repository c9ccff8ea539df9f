import { expect, test } from 'vitest';
import { latin1Bytes } from '../../pdf/strings';
import { cmykToLab, labToCmyk } from './conversion';
import { iccProfile, textDescription } from './iccProfile';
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
      [66.4, -18.3, -43.9],
    ],
    [
      [0, 0, 0, 1],
      [12.2, 1.8, 0.3],
    ],
  ];
  for (const [inks, lab] of seen) expect(cmykToLab(...inks).map(Math.round)).toEqual(lab.map(Math.round));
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
