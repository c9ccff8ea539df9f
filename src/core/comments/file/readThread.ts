import { entryAt, nameAt, textAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import type { Annotation } from '../annotation';
import { stateNamed, type Thread, withNotes } from '../thread';
import { contentsOf, datesOf } from './entryValues';
import { steadyId } from './steadyId';
import { DATA_KEY } from './storedComment';
import type { NumberedAnnotation } from './threads';

/** The standard wants a text here, and some programs write a name. */
const wordAt = (dict: PDFDict, key: string) => textAt(dict, key) ?? nameAt(dict, key);

/** The annotation is no text of its own, but sets the state of a comment. */
export const setsState = (dict: PDFDict) => !!wordAt(dict, 'State');

/** In the order of the file. */
function readNotes(notes: readonly NumberedAnnotation[], now: string): Thread {
  const thread: Thread = { replies: [], states: [] };
  for (const { dict, index } of notes) {
    const author = textAt(dict, 'T') ?? '';
    const dates = datesOf(dict, now);
    if (!setsState(dict)) {
      const id = (entryAt(dict, DATA_KEY) && textAt(dict, 'NM')) || steadyId('opdf-rep', dict);
      thread.replies.push({ id, author, ...dates, contents: contentsOf(dict), origin: index });
      continue;
    }
    const state = stateNamed(wordAt(dict, 'State') ?? '', wordAt(dict, 'StateModel'));
    if (state !== undefined) thread.states.push({ date: dates.modified, author, state });
  }
  return thread;
}

/**
 * The comment with the answers and states that the notes under it tell: other programs add and remove some. Old private
 * copies hold them too, which count as long as there is no note.
 */
export const withThread = (comment: Annotation, notes: readonly NumberedAnnotation[], now: string): Annotation =>
  notes.length === 0 ? comment : withNotes(comment, readNotes(notes, now));
