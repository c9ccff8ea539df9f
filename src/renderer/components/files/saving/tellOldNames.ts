import { correctedTexts } from '../../../../core/advancedEditor/textRules/correctedTexts';
import { lostWords } from '../../../../core/redaction/traces/lostWords';
import type { TraceKind } from '../../../../core/redaction/traces/trace';
import { createWordFinder } from '../../../../core/redaction/traces/wordFinder';
import { t } from '../../../i18n';
import { tracesInWorker } from '../../../pdf/building/tracesInWorker';
import { reportError } from '../../../startUp';
import { type DocumentSnapshot, documentTitle } from '../../../state/document/document';
import { openedBy } from '../../../state/document/encryption';
import { setNotice, status } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { nextSentence } from './leftOut';

const PLACES: Partial<Readonly<Record<TraceKind, string>>> = {
  title: t('Propriétés'),
  subject: t('Propriétés'),
  keywords: t('Propriétés'),
  bookmark: t('Signets'),
};

/** What was said last of a document, by the bytes of its first file. */
const known = new WeakMap<Uint8Array, string>();

/**
 * Who corrects the letter to one person for another one is told where its file, written of the state `at`, still names the
 * first, though no page does. Only a file that has a title or keywords of that kind is looked through, and nobody waits.
 */
export async function tellOldNames(app: AppWindow, bytes: Uint8Array, { pages, extras }: DocumentSnapshot) {
  const [source] = app.doc.sources();
  const removed = correctedTexts(pages.flatMap(page => page.textEdits));
  const { title, subject, keywords } = extras.info;
  if (!source || !createWordFinder(lostWords(removed)).find(`${title}\n${subject}\n${keywords}`).size) return;
  const { message: before } = app.get(status);
  try {
    const file = { bytes, fileName: app.get(documentTitle), password: await openedBy(app, extras) };
    const { traces } = await tracesInWorker(file, removed);
    const onPages = new Set(traces.flatMap(({ kind, word }) => (kind === 'page' ? word : [])));
    const left = traces.filter(({ kind, word }) => PLACES[kind] && !onPages.has(word));
    const words = [...new Set(left.map(({ word }) => word))].join(', ');
    const places = [...new Set(left.map(({ kind }) => PLACES[kind]))].join(', ');
    const told = t('« {words} » a quitté les pages, mais se lit encore ici : {places}.', { words, places });
    const { message, stays } = app.get(status);
    if (!words || message !== before || known.get(source.bytes) === told) return;
    known.set(source.bytes, told);
    setNotice(app, nextSentence(stays ? message : t('Enregistré'), told));
  } catch (error) {
    reportError(t('enregistrement'), error instanceof Error ? error.name : 'Error');
  }
}
