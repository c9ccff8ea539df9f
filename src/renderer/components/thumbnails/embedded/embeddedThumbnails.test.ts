import { expect, test } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { ALL_PERMISSIONS } from '../../../../core/pdf/encryption/permissions';
import { embeddedThumbnails } from '../../../state/pages/embeddedThumbnails';
import { save } from '../../files/saving/save';
import { chooseThumbnails } from './chooseThumbnails';
import { openThumbnails } from './openThumbnails';

test('thumbnails leave the file with the save that follows, and the dialog counts those of the file as it is', async () => {
  const { app, open, state, said, files } = playDocuments();
  const old = '<</Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x';
  await open('/a.pdf', handmade('A B', { A: '/Thumb @old', old }));
  const count = async () => {
    await openThumbnails(app);
    return app.get(embeddedThumbnails).count;
  };
  expect(await count()).toBe(1);
  chooseThumbnails(app, 'remove');
  expect([said(), state().dirty]).toEqual(['Vignettes retirées du fichier au prochain enregistrement.', true]);
  await save(app, 'save');
  expect(pdfReaders(files.get('/a.pdf') as Uint8Array).everything()).not.toContain('/Thumb');
  expect(await count()).toBe(0);

  chooseThumbnails(app, 'keep');
  expect(state().extras).not.toHaveProperty('thumbnails');

  const security = { userPassword: 'a', ownerPassword: '', permissions: ALL_PERMISSIONS };
  app.doc.updateExtras(extras => ({ ...extras, security }));
  chooseThumbnails(app, 'embed');
  expect(said()).toContain('est protégé : ses vignettes restent');
});
