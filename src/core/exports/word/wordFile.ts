import { asciiUrl, isSafeUrl } from '../../document/addresses';
import { WordPackage } from '../../officePackages/wordPackage';
import type { WordLook } from '../../officePackages/wordText';
import type { ElementId } from '../pages/exportPage';
import type { ParagraphBlock } from '../structure/exportStructure';
import { BULLETS } from './paragraphXml';
import type { WordLooks } from './wordLooks';

export interface NumberedList {
  number: number;
  /** What it begins with. */
  start: number;
  level: number;
}

/** A Word file with the styles, links and lists that its text refers to. */
export class WordFile extends WordPackage {
  readonly lists: NumberedList[] = [];
  readonly #lists = new Map<ElementId, NumberedList>();
  readonly #links = new Map<string, string>();
  readonly #looks: WordLooks;

  constructor(looks: WordLooks) {
    super();
    this.#looks = looks;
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
  numberingOf({ list = '', start = 1, level = 0 }: Pick<ParagraphBlock, 'list' | 'start' | 'level'>): NumberedList {
    const known = this.#lists.get(list);
    if (known) return known;
    const added = { number: BULLETS + 1 + this.lists.length, start, level };
    this.lists.push(added);
    this.#lists.set(list, added);
    return added;
  }
}
