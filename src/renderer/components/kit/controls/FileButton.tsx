import { useState } from 'react';
import type { PlatformFile } from '../../../../bridge/documents';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { createDesktopPlatform } from '../../../platform/platform';
import { Button } from './Button';

interface FileButtonProps {
  /** Such as ".pfx,.p12". */
  accept: string;
  label: string;
  title?: string;
  onFile(file: PlatformFile): void;
}

/** Picks one file for a dialog. The status bar lies under the veil, so it says beside itself what could not be read. */
export function FileButton({ accept, label, title, onFile }: FileButtonProps) {
  const [failure, setFailure] = useState('');

  function choose() {
    const extensions = accept.match(/\w+/g) ?? [];
    const name = extensions.map(extension => `*.${extension}`).join(', ');
    setFailure('');
    // A platform of its own: prompts and other pages have no window to ask for theirs.
    createDesktopPlatform()
      .pickFiles(label.replace(/…$/, ''), [{ name, extensions }], false)
      .then(
        ([file]) => file && onFile(file),
        error => setFailure(describeLoadError(error)),
      );
  }

  return (
    <>
      <Button title={title} onClick={choose}>
        {label}
      </Button>
      {failure && (
        <span className="trouble" role="alert">
          {failure}
        </span>
      )}
    </>
  );
}
