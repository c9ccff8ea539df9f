/*
 * Takes the dialog through one scenario with a mocked file picker. A profile that is not a
 * printer's is refused, then a printer's RGB profile is accepted and followed through several
 * standards. The steps depend on their order: the profile picked near the start is the one handed
 * over at the end.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import { srgbProfile } from '../../../../core/standards/colors/ownProfiles';
import StandardChoiceDialog from './StandardChoiceDialog';

/** Of a printer that takes colours of light. */
function rgbPrinter() {
  // The device class stands at byte 12 of an ICC header. Writing `prtr` there makes a printer's
  // profile whose colours are still RGB.
  const profile = srgbProfile();
  profile.set(new TextEncoder().encode('prtr'), 12);
  return profile;
}

test('a chosen profile stays for the standards that can have it, and no other is taken', async () => {
  const { app } = playWindow();
  const pickImages = vi.fn();
  Object.assign(app.platform, { pickImages });
  const onChoose = vi.fn();
  const dialog = draw(app, <StandardChoiceDialog onChoose={onChoose} onClose={() => {}} />);
  const list = () => dialog.querySelector('select') as HTMLSelectElement;
  const save = () => dialog.querySelector('.dialog-footer button:last-child') as HTMLButtonElement;
  // The space after the label keeps `PDF/X-4` from matching `PDF/X-4p`.
  const choose = (label: string) =>
    flushSync(() =>
      [...dialog.querySelectorAll('label')].find(each => each.textContent?.startsWith(`${label} `))?.click(),
    );
  const pick = (bytes: Uint8Array) => {
    pickImages.mockResolvedValueOnce([{ name: 'a.icc', bytes }]);
    // The second option asks for a file; the first, `0`, is the profile the dialog starts with.
    list().value = '1';
    flushSync(() => list().dispatchEvent(new Event('change', { bubbles: true })));
  };

  pick(srgbProfile());
  await vi.waitFor(() => expect(dialog.textContent).toContain('Ce profil n’est pas un profil d’impression'));
  expect(list().value).toBe('0');
  const profile = rgbPrinter();
  pick(profile);
  await vi.waitFor(() => expect(list().value).toBe('1'));

  choose('PDF/X-1a:2003');
  expect([save().disabled, dialog.querySelector('[role=alert]')?.textContent]).toEqual([
    true,
    'PDF/X-1a imprime en CMJN : choisissez un profil d’impression CMJN ou gris.',
  ]);
  choose('PDF/X-4p');
  expect([list().disabled, list().selectedOptions[0]?.text]).toEqual([true, 'FOGRA39 désigné']);
  choose('PDF/E-1');
  expect(list()).toBeNull();
  // This standard embeds a profile again, so the one set aside under X-4p and E-1 returns without
  // a second pick.
  choose('PDF/X-5g');
  save().click();
  expect(onChoose).toHaveBeenCalledWith('X-5g', { profile: { bytes: profile, name: expect.stringContaining('sRGB') } });
});
