import { isName } from '../content/operands';
import { parseContent } from '../content/parseContent';
import type { PDFPage } from '../pdf/pdflib';
import { latin1Bytes } from '../pdf/strings';
import type { Replacements } from '../text/rewriting/rewriteContent';
import type { ObjectEdit } from './objectEdit';
import { createKeys, scan } from './scan';

/**
 * Changes the text of a page, and gives the object edits with the keys that their objects have then: a drawing whose
 * text changes gets another name, and one that held nothing else goes.
 */
export async function followKeys(
  page: PDFPage,
  edits: readonly ObjectEdit[],
  changeText: (replaced: Replacements) => Promise<void>,
): Promise<readonly ObjectEdit[]> {
  const { placed } = edits.length ? scan(page) : { placed: [] };
  const replaced: Replacements = new Map();
  await changeText(replaced);
  const [keyBefore, keyNow] = [createKeys(), createKeys()];
  const keys = new Map<string, string | undefined>();
  for (const [op, name] of placed) {
    const by = replaced.get('')?.get(op);
    const now = by === undefined ? name : nameIn(by);
    keys.set(keyBefore(name), now && keyNow(now));
  }
  return edits.flatMap(edit => {
    const id = keys.has(edit.id) ? keys.get(edit.id) : edit.id;
    return id === undefined ? [] : { ...edit, id };
  });
}

function nameIn(drawing: string) {
  const name = parseContent(latin1Bytes(drawing))[0]?.args.at(-1);
  return isName(name) ? name.v : undefined;
}
