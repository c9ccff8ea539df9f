import { sha256 } from '@noble/hashes/sha2.js';
import { DECORATIVE } from '../../../../core/accessibility/tagging/figures';
import { toHex } from '../../../../core/pdf/strings';
import type { TaggedFigure } from '../../../../core/structure/readStructure';
import { groupBy } from '../../../../shared/groupBy';
import { t } from '../../../i18n';
import { documentState, keepsFileTags } from '../../../state/document/document';
import { mayModify } from '../../../state/document/protection';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { enableTagging } from '../enableTagging';

/** What the user says of a picture. */
export interface AltTextEntry {
  /** From 0. */
  page: number;
  /** Among the pictures of its page, from 0. */
  index: number;
  alt: string;
}

/** `look` is the same for pictures that look the same, such as the logo of each page. */
export type ShowPreview = (entry: Pick<AltTextEntry, 'page' | 'index'>, preview: Blob, look: string) => void;

/** The pictures of the document. Their previews come one after the other. */
export async function loadFigures(app: AppWindow, signal: AbortSignal, show: ShowPreview): Promise<AltTextEntry[]> {
  const { figures, bytes } = await app.doc.listFigures(signal);
  const { pages } = app.get(documentState);
  // Without them, the dialog names the pages.
  if (bytes) showPreviews(bytes, figures, signal, show).catch(() => {});
  return figures.map(({ page, number, alt }) => ({
    page,
    index: number,
    alt: pages[page]?.altTexts?.[number] ?? alt,
  }));
}

async function showPreviews(
  bytes: Uint8Array,
  figures: readonly TaggedFigure[],
  signal: AbortSignal,
  show: ShowPreview,
) {
  const { figurePreviews } = await import('../../../pdf/pictures/figurePreviews');
  for await (const { figure, preview } of figurePreviews(bytes, figures, signal)) {
    const look = toHex(sha256(new Uint8Array(await preview.arrayBuffer())));
    show({ page: figure.page, index: figure.number }, preview, look);
  }
}

/**
 * What is said of one picture goes for all that look the same, until something else is said of them. `own` are those of
 * which the user has said something himself.
 */
export function describeAlike(
  entries: readonly AltTextEntry[],
  changed: AltTextEntry,
  alt: string,
  isAlike: (entry: AltTextEntry) => boolean,
  isOwn: (entry: AltTextEntry) => boolean,
): AltTextEntry[] {
  // Previews come one after the other: those that came while he was typing are still mute.
  const alike = entries.filter(
    entry => entry !== changed && (entry.alt === changed.alt || !entry.alt) && isAlike(entry),
  );
  const follows = !isOwn(changed) && alike.some(isOwn);
  return entries.map(entry =>
    entry === changed || (!follows && alike.includes(entry) && !isOwn(entry)) ? { ...entry, alt } : entry,
  );
}

/** Answers whether the tags will have them. Those of another program stay as they are, but for that. */
export async function applyAltTexts(app: AppWindow, entries: readonly AltTextEntry[]): Promise<boolean> {
  if (app.get(keepsFileTags) ? !mayModify(app, t('Décrire…')) : !(await enableTagging(app))) return false;
  const byPage = groupBy(entries, ({ page }) => page);
  app.doc.update(pages =>
    pages.map((page, index) => {
      const described = byPage.get(index);
      return described ? { ...page, altTexts: textsByIndex(described) } : page;
    }),
  );
  setStatus(app, t('{images} : écrit dans les balises à l’enregistrement.', { images: countsOf(entries) }));
  return true;
}

function countsOf(entries: readonly AltTextEntry[]) {
  const decorative = entries.filter(({ alt }) => alt === DECORATIVE).length;
  const described = entries.filter(({ alt }) => alt.trim()).length;
  const mute = entries.length - decorative - described;
  return [
    described && t('{n} image(s) décrite(s)', { n: described }),
    decorative && t('{n} {n|image décorative|images décoratives}', { n: decorative }),
    mute && t('{n} image(s) sans description', { n: mute }),
  ]
    .filter(Boolean)
    .join(', ');
}

function textsByIndex(entries: readonly AltTextEntry[]) {
  const texts: string[] = Array(Math.max(...entries.map(({ index }) => index)) + 1).fill('');
  for (const { index, alt } of entries) texts[index] = alt === DECORATIVE ? alt : alt.trim();
  return texts;
}
