import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { playWindow } from '../../../../../test/playWindow';
import { DEFAULT_WATERMARK } from '../../../../core/decorations/watermark';
import { watermarksFile } from '../../../../core/decorations/watermarksFile';
import { watermarkTemplates } from '../../../state/decorations/watermarks';
import { exportWatermarks, importWatermarks } from './watermarkFiles';

const BLACK_DOT = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNgAAAAAgABSK+kcQAAAABJRU5ErkJggg==';
const picture = (name: string, base64: string) => ({
  name,
  value: { ...DEFAULT_WATERMARK, kind: 'image', image: { format: 'png', base64, width: 9, height: 1 } } as const,
});
const text = (name: string, text: string) => ({ name, value: { ...DEFAULT_WATERMARK, text } });

test('of a file with a damaged picture the others come in, at the places of their names', async () => {
  const { app, platform, core, files, picks } = playWindow();
  watermarkTemplates.change(() => [text('Copie', 'ancien'), text('Note', 'note')]);
  const received = [picture('Logo', BLACK_DOT), picture('Abîmé', BLACK_DOT.slice(0, 40)), text('Copie', 'nouveau')];
  const bytes = new TextEncoder().encode(watermarksFile(received));
  const importing = importWatermarks({ ...platform, pickFiles: async () => [{ name: 'reçus.json', bytes }] });
  await answer('Importer 2 filigrane(s) ?\n\n• Logo\n• Copie\n\n', 'Importer');
  expect(await importing).toBe('2 filigrane(s) importé(s) dans « Mes filigranes ».');
  const [copy, note, logo] = watermarkTemplates.load();
  expect([copy, note]).toEqual([text('Copie', 'nouveau'), text('Note', 'note')]);
  // The size is that of the picture, whatever the file says.
  expect(logo?.value.image).toMatchObject({ base64: BLACK_DOT, width: 1, height: 1 });

  picks.push('/Filigranes.json');
  // Another program has the file open.
  const locked = { ok: false, cause: 'locked', code: 'EBUSY', path: '/Filigranes.json' } as const;
  vi.spyOn(core, 'saveCommit').mockResolvedValueOnce(locked as never);
  const exporting = exportWatermarks(app);
  await answer('Enregistrement impossible', 'Réessayer');
  expect(await exporting).toBe('3 filigrane(s) exporté(s) : /Filigranes.json');
  expect(JSON.parse(new TextDecoder().decode(files.get('/Filigranes.json'))).watermarks).toHaveLength(3);
});
