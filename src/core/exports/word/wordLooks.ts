import { clamp } from '../../../shared/clamp';
import { twips } from '../../officePackages/officeUnits';
import { PLAIN_LOOK, type WordLook } from '../../officePackages/wordText';
import type { ExportStructure, ParagraphBlock, StyledRun } from '../structure/exportStructure';

export type WordLooks = ReadonlyMap<string, WordLook>;

/** Word knows none beyond these. */
export const halfPoints = (size: number) => clamp(Math.round(size * 2), 12, 3276);

export const lookOf = (run: StyledRun, size: number): WordLook => ({
  font: run.font ?? PLAIN_LOOK.font,
  size: halfPoints(run.size ?? size),
  bold: run.bold ?? false,
  italic: run.italic ?? false,
  color: run.color ?? 'auto',
  ...(run.spacing && { spacing: twips(run.spacing) }),
});

export const styleOf = ({ role }: Pick<ParagraphBlock, 'role'>) =>
  role?.startsWith('h') ? `Heading${role.slice(1)}` : role ? 'ListParagraph' : 'Normal';

/** The look that most of its text has, for each style in use: who changes the style in Word changes the text. */
export function wordLooks({ pages }: ExportStructure): WordLooks {
  const weights = new Map<string, Map<string, { look: WordLook; weight: number }>>();
  const count = (style: string, run: StyledRun, size: number) => {
    const look = lookOf(run, size);
    const key = Object.values(look).join('|');
    const ofStyle = weights.get(style) ?? new Map<string, { look: WordLook; weight: number }>();
    weights.set(style, ofStyle);
    const known = ofStyle.get(key);
    if (known) known.weight += run.text.length;
    else ofStyle.set(key, { look, weight: run.text.length });
  };
  for (const item of pages.flatMap(({ items }) => items)) {
    if (item.kind !== 'text') continue;
    for (const { runs, size, role } of item.paragraphs) {
      for (const run of runs) {
        const style = styleOf({ role });
        count(style === 'ListParagraph' ? 'Normal' : style, run, size);
        for (const ofNote of run.note?.runs ?? []) count('FootnoteText', ofNote, run.note?.size ?? size);
      }
    }
  }
  const looks = new Map(
    Array.from(weights, ([style, found]) => [
      style,
      [...found.values()].reduce((a, b) => (b.weight > a.weight ? b : a)).look,
    ]),
  );
  const { font, size } = looks.get('Normal') ?? PLAIN_LOOK;
  const note = looks.get('FootnoteText') ?? { font, size: Math.min(20, size) };
  return looks
    .set('Normal', { ...PLAIN_LOOK, font, size })
    .set('FootnoteText', { ...PLAIN_LOOK, font: note.font, size: note.size });
}
