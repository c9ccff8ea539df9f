/*
 * Draws the path of a folder as buttons from the root down, each handing its own path to
 * `onEnter`; the open folder is marked as the current location.
 */
import { Fragment } from 'react';
import { t } from '../../../i18n';
import { Icon } from '../../../icons/Icon';
import { Button } from '../../kit/controls/Button';

interface FolderPathProps {
  path: string;
  onEnter(path: string): void;
}

/** Leads back to the folders above. */
export function FolderPath({ path, onEnter }: FolderPathProps) {
  // `A/B` gives levels to the root, to `A` and to `A/B`. An empty path gives the root alone, as
  // its empty name is dropped.
  const names = path.split('/').filter(Boolean);
  const levels = [
    { name: t('Porte-documents'), to: '' },
    ...names.map((name, at) => ({ name, to: names.slice(0, at + 1).join('/') })),
  ];
  return (
    <nav className="folder-path" aria-label={t('Chemin du dossier')}>
      {levels.map(({ name, to }) => (
        <Fragment key={to}>
          {to && <Icon name="chevronRight" className="sign" />}
          <Button kind="plain" aria-current={to === path ? 'location' : undefined} onClick={() => onEnter(to)}>
            {name}
          </Button>
        </Fragment>
      ))}
    </nav>
  );
}
