/*
 * Checks two things for PDF/A-2 and A-3: that signatures cover the file, and that the document's
 * permissions carry no digests. The first is only reported, by the name of the field; the second
 * is mended by deleting the entries.
 */
import { signatureFieldsOf } from '../../forms/signatureFields';
import { t } from '../../i18n';
import { deleteEntries, dictAt, dictsAt, entryAt, numbersAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import { leftOut, signedEnd } from '../../signing/findSignatures';
import type { Inspection } from '../inspection/inspection';
import { rulesOf } from './rule';

interface Signature {
  dict: PDFDict;
  name: string;
}

/** A copy has none any more. */
const signaturesOf = ({ doc }: Inspection): Signature[] =>
  signatureFieldsOf(doc).flatMap(({ name, field }) => {
    // A field without a dictionary in V isn't signed yet and is left out.
    const dict = dictAt(field.dict, 'V');
    return dict ? [{ dict, name }] : [];
  });

/** Whether it vouches for all that the file was when it was signed. */
function coversAll({ dict }: Signature, { file }: Inspection): boolean {
  const range = numbersAt(dict, 'ByteRange') ?? [];
  if (!file) return true;
  const numbers = range.filter(number => number !== undefined);
  // ByteRange must be two pairs of offset and length, the first starting at the first byte of the
  // file.
  if (numbers.length !== 4 || numbers[0] !== 0 || !leftOut(file, numbers)) return false;
  const end = signedEnd(numbers);
  // Later additions to the file are fine if the signed part ended a complete file, with %%EOF. Ten
  // bytes hold that mark and up to five line ends or blanks.
  return end === file.length || /%%EOF\s*$/.test(latin1(file.subarray(end - 10, end)));
}

const DIGESTS = ['DigestLocation', 'DigestMethod', 'DigestValue'];

const referencesIn = ({ doc }: Inspection) => dictsAt(dictAt(dictAt(doc.catalog, 'Perms'), 'DocMDP'), 'Reference');

export const signatureRules = [
  rulesOf<Signature>(signaturesOf, [
    {
      line: 'file',
      asked: { 'A-2': '6.4.3', 'A-3': '6.4.3' },
      isKept: coversAll,
      nameOf: ({ name }) => name,
      says: names => t('Signatures qui ne couvrent pas tout le fichier : {names}.', { names: names.join(', ') }),
    },
  ]),
  rulesOf<PDFDict>(
    seen => referencesIn(seen) as PDFDict[],
    [
      {
        line: 'file',
        asked: { 'A-2': '6.1.12', 'A-3': '6.1.12' },
        // One digest entry is enough to break the rule; the mend removes all three.
        isKept: reference => !DIGESTS.some(key => entryAt(reference, key)),
        mend(reference) {
          deleteEntries(reference, ...DIGESTS);
          return true;
        },
        says: () => t('Le fichier limite ce qu’on peut en faire d’une façon que la norme n’admet pas.'),
      },
    ],
  ),
];
