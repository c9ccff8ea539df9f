import type { DocxLine, DocxPage } from '../pages/exportPage';
import type { BodyLine } from './decorateLines';
import { lineText } from './margins';

/** "POUR : la commune" */
const PARTY =
  /^(pour|contre|demandeur|demanderesse|défendeur|défenderesse|requérante?|requérants|appelante?|intimée?|intimés)\s*:\s*(.+)$/i;

/** The parties of a legal document stand in a table of their own: who they are, and their names. */
export const markParties = (pages: readonly DocxPage[]): DocxPage[] =>
  pages.map(page => ({ ...page, lines: page.lines.map(partyOf) }));

function partyOf(line: DocxLine): BodyLine {
  const [, role, name] = PARTY.exec(lineText(line)) ?? [];
  const [first, last] = [line.segments[0], line.segments.at(-1)];
  if (!role || !name || !first || !last) return line;
  const width = Math.min(first.width, role.length * line.size * 0.5);
  const x = first.x + width + line.size;
  return {
    ...line,
    party: true,
    segments: [
      { text: role.slice(0, 1).toUpperCase() + role.slice(1), x: first.x, width },
      { text: name.trim(), x, width: Math.max(last.x + last.width - x, 0) },
    ],
  };
}
