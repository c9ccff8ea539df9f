import { asciiUrl, isSafeUrl } from '../../document/addresses';
import { imageInfo } from '../package/imageInfo';
import type { Relationship } from '../package/officeXml';
import type { PackagePart } from '../package/zipParts';
import type { ElementId } from '../pages/exportPage';
import type { ParagraphBlock } from '../structure/exportStructure';
import { BULLETS } from './paragraphXml';
import type { WordLook, WordLooks } from './wordLooks';

export interface NumberedList {
  number: number;
  /** What it begins with. */
  start: number;
  level: number;
}

/** What the text of a Word file refers to, as it is written. */
export class WordFile {
  readonly relationships: Relationship[] = [];
  readonly pictures: PackagePart[] = [];
  readonly lists: NumberedList[] = [];
  readonly #lists = new Map<ElementId, NumberedList>();
  readonly #links = new Map<string, string>();
  readonly #looks: WordLooks;

  constructor(looks: WordLooks) {
    this.#looks = looks;
  }

  lookOf(style: string): WordLook {
    return this.#looks.get(style) ?? (this.#looks.get('Normal') as WordLook);
  }

  /** The id of the relationship. */
  relate(relationship: Relationship): string {
    return `rId${this.relationships.push(relationship)}`;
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
  numberingOf({ list = '', start = 1, level = 0 }: Pick<ParagraphBlock, 'list' | 'start' | 'level'>): NumberedList {
    const known = this.#lists.get(list);
    if (known) return known;
    const added = { number: BULLETS + 1 + this.lists.length, start, level };
    this.lists.push(added);
    this.#lists.set(list, added);
    return added;
  }

  addPicture(file: Uint8Array) {
    const id = this.pictures.length + 1;
    const target = `media/image${id}.${imageInfo(file).type}`;
    this.pictures.push([`word/${target}`, file]);
    return { id, relation: this.relate({ type: 'image', target }) };
  }
}
