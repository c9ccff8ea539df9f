import { expect, test } from 'vitest';
import { linuxFolders, mountedVolumes } from './places';

test('the folders of a Linux user come from his desktop settings', () => {
  const settings =
    '# XDG_DESKTOP_DIR="$HOME/Ancien"\nXDG_DESKTOP_DIR="$HOME/Bureau"\nXDG_DOCUMENTS_DIR="/srv/jean \\"j\\""\n';
  expect(linuxFolders(settings, '/home/$&')).toEqual({ desktop: '/home/$&/Bureau', documents: '/srv/jean "j"' });
});

test('volumes are the sticks, disks and shares of the user', () => {
  const mounts = [
    '/dev/sda1 / ext4 rw 0 0',
    'proc /proc proc rw 0 0',
    '/dev/sdb1 /media/jean/CLÉ\\040USB vfat rw 0 0',
    '//serveur/commun /mnt/commun cifs rw 0 0',
    'overlay /mnt/a/b/c overlay rw 0 0',
  ].join('\n');
  expect(mountedVolumes(mounts)).toEqual(['/media/jean/CLÉ USB', '/mnt/commun']);
});
