import { useRef, useState } from 'react';
import type { PlatformFile } from '../../../bridge/documents';
import { describeLoadError } from '../../pdf/describeLoadError';
import { readChosenFile } from '../../platform/files';
import { Button } from './Button';

interface FileButtonProps {
  /** Such as ".pfx,.p12". */
  accept: string;
  label: string;
  title?: string;
  onFile(file: PlatformFile): void;
}

/** Picks one small file for a dialog, and says beside itself when that can't be read. */
export function FileButton({ accept, label, title, onFile }: FileButtonProps) {
  const chooser = useRef<HTMLInputElement>(null);
  const [failure, setFailure] = useState('');

  function take(input: HTMLInputElement) {
    const file = input.files?.[0];
    // Else choosing the same file again would be no change.
    input.value = '';
    if (!file) return;
    setFailure('');
    readChosenFile(file).then(onFile, error => setFailure(describeLoadError(error)));
  }

  return (
    <>
      <Button title={title} onClick={() => chooser.current?.click()}>
        {label}
      </Button>
      <input
        ref={chooser}
        hidden
        type="file"
        accept={accept}
        aria-label={label}
        onChange={({ target }) => take(target)}
      />
      {failure && (
        <span className="trouble" role="alert">
          {failure}
        </span>
      )}
    </>
  );
}
