import { heaviest } from '../../../shared/heaviest';
import { asciiUrl, isSafeUrl } from '../../document/addresses';
import { WordPackage } from '../../officePackages/wordPackage';
import { PLAIN_LOOK, type WordLook } from '../../officePackages/wordText';
import type { ElementId } from '../pages/exportPage';
import type { ExportStructure, Note, ParagraphBlock } from '../structure/exportStructure';
import type { ItemCount } from '../structure/itemNumbers';
import { type NoteNumbers, noteNumbers } from '../structure/noteNumbers';
import { lineSpacing } from '../structure/places/lineSpacing';
import { BULLETS } from './paragraphXml';
import type { WordLooks } from './wordLooks';
import { type NoteText, noteReferenceXml, notesXml, noteXml } from './wordNotes';

export interface NumberedList {
  number: number;
  level: number;
  /** Its first label, and what that counts; nothing for one that no other follows. */
  label: string;
  count?: ItemCount | undefined;
}

/** A Word file with the styles, links and lists that its text refers to. */
export class WordFile extends WordPackage {
  readonly lists: NumberedList[] = [];
  readonly #lists = new Map<ElementId, NumberedList>();
  readonly #links = new Map<string, string>();
  readonly #looks: WordLooks;
  readonly #pitch: number;

  #boxes = 0;
  readonly #notes: string[] = [];
  readonly #numbers: NoteNumbers;

  constructor(looks: WordLooks, { pitch, pages }: Pick<ExportStructure, 'pitch' | 'pages'>) {
    super();
    this.#looks = looks;
    this.#pitch = pitch;
    this.#numbers = noteNumbers({ pages });
  }

  /** Gives the run that leads to the note, whose own text is `text`. */
  addNote(note: Note, look: string, text: NoteText): string {
    const id = this.#notes.length + 1;
    this.#notes.push(noteXml(id, note, text, this.#numbers));
    return noteReferenceXml(id, note, look, this.#numbers);
  }

  /** The number of the next text box. */
  nextBox = () => ++this.#boxes;

  /** Once all text is written. */
  finishNotes(): void {
    if (this.#notes.length) this.addPart('footnotes', notesXml(this.#notes));
  }

  get noteNumbers(): NoteNumbers {
    return this.#numbers;
  }

  /** Of a text whose lines wouldn't stand as far from each other in its font by themselves: 240 is a single one. */
  spacingFor({ runs, pitch = this.#pitch }: Pick<ParagraphBlock, 'runs' | 'pitch'>): number | undefined {
    const usual = lineSpacing(this.#pitch, this.lookOf('Normal').font);
    const own = lineSpacing(pitch, heaviest(runs.map(run => [run.font, run.text.length])) ?? PLAIN_LOOK.font);
    return Math.abs(own - usual) > 3 ? own : undefined;
  }

  lookOf(style: string): WordLook {
    return this.#looks.get(style) ?? (this.#looks.get('Normal') as WordLook);
  }

  /** Word refuses a whole file for an address that is none. */
  relateLink(url: string): string | undefined {
    const address = asciiUrl(url);
    if (!isSafeUrl(address)) return undefined;
    const known = this.#links.get(address) ?? this.relate({ type: 'hyperlink', target: address, isExternal: true });
    this.#links.set(address, known);
    return known;
  }

  /** Each list counts by itself. */
  numberingOf({ list = '', label = '', count, level = 0 }: ParagraphBlock): NumberedList {
    const known = count && this.#lists.get(list);
    if (known) return known;
    const added = { number: BULLETS + 1 + this.lists.length, label, count, level };
    this.lists.push(added);
    if (count) this.#lists.set(list, added);
    return added;
  }
}
