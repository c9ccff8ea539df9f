import './MarkdownNotes.css';
import { useMemo } from 'react';
import { markdownToHtml } from '../../../core/updates/markdownToHtml';
import type { Platform } from '../../platform/platform';
import { classes } from '../kit/classes';

interface MarkdownNotesProps {
  text: string;
  className?: string;
  platform: Pick<Platform, 'openLink'>;
}

/** Release notes. Their links open in the user's browser. */
export function MarkdownNotes({ text, className, platform }: MarkdownNotesProps) {
  const html = useMemo(() => markdownToHtml(text), [text]);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the links in it take the clicks, also by keyboard
    // biome-ignore lint/a11y/useKeyWithClickEvents: see above
    <div
      className={classes('markdown-notes copyable', className)}
      onClick={event => {
        const link = (event.target as Element).closest('a');
        if (!link) return;
        event.preventDefault();
        platform.openLink(link.href).catch(() => {}); // the notes are no place for a message
      }}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: the markup is that of `markdownToHtml` alone
      dangerouslySetInnerHTML={{ __html: html }}
    />
  );
}
