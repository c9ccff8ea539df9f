import { addResource } from '../content/resources';
import { formatName } from '../content/writeContent';
import type { PDFContext, PDFDict, PDFRef } from '../pdf/pdflib';
import { tooLarge } from './package';

/** A resource can be drawn many times: a small file could fill the memory. */
const MOST_CHARACTERS = { content: 2 ** 27, document: 2 ** 30 };

/** What is drawn in a page, a form or a pattern, with the resources that it names. */
export class Content {
  readonly resources: PDFDict;
  private operators: string[] = [];
  /** The operators before, as one text for many: a map has millions. */
  private readonly packed: string[] = [];
  private readonly names = new Map<PDFRef, string>();
  private length = 0;

  /** All contents of a document count what they hold in `written`. */
  constructor(
    context: PDFContext,
    private readonly written: { length: number },
  ) {
    this.resources = context.obj({});
  }

  add(...operators: readonly string[]) {
    for (const operator of operators) {
      this.operators.push(operator);
      this.length += operator.length;
      this.written.length += operator.length;
    }
    if (this.operators.length > 10_000) this.pack();
    if (this.length > MOST_CHARACTERS.content || this.written.length > MOST_CHARACTERS.document) throw tooLarge();
  }

  /** As operators name it. */
  nameOf(kind: 'ExtGState' | 'Font' | 'Pattern' | 'XObject', resource: PDFRef): string {
    let name = this.names.get(resource);
    if (!name) {
      name = formatName(addResource(this.resources, kind, resource, PREFIXES[kind]));
      this.names.set(resource, name);
    }
    return name;
  }

  /** Ends it. */
  take(): string[] {
    this.pack();
    return this.packed.splice(0);
  }

  private pack() {
    this.packed.push(this.operators.join('\n'));
    this.operators = [];
  }
}

const PREFIXES = { ExtGState: 'GSx', Font: 'F', Pattern: 'P', XObject: 'Im' };
