import { type BodyPart, type EmailFile, emailDocument, type ParsedEmail } from './emailDocument';
import { decodeHeader, readFile, readText } from './mimeContent';
import { type MimePart, mimeParts } from './mimeParts';
import { pictureType } from './pictures';

/** Reads an Internet message. */
export async function parseEml(bytes: Uint8Array): Promise<ParsedEmail> {
  const message = mimeParts(bytes);
  const { body, files } = await readParts(message);
  const shown = (name: string) => decodeHeader(message.header(name));
  const headers = {
    from: shown('from'),
    to: shown('to'),
    cc: shown('cc'),
    date: shown('date'),
    subject: shown('subject'),
  };
  return emailDocument(headers, body, files);
}

/** All texts in their order, and every other part as a file. */
export async function readParts(message: MimePart) {
  const body: BodyPart[] = [];
  const files: EmailFile[] = [];

  async function read(part: MimePart, isOtherForm = false, isRelated = false) {
    if (part.parts.length === 0) return readLeaf(part, isOtherForm, isRelated);
    const best = part.type === 'multipart/alternative' ? bestForm(part.parts) : undefined;
    for (const inner of part.parts) {
      await read(inner, isOtherForm || (!!best && inner !== best), isRelated || part.type === 'multipart/related');
    }
  }

  async function readLeaf(part: MimePart, isOtherForm: boolean, isRelated: boolean) {
    const { type, header } = part;
    const disposition = header('content-disposition');
    const isAttached = /^\s*attachment/i.test(disposition);
    const isNamed = /;\s*(?:file)?name[*=\s]/i.test(`;${disposition};${header('content-type')}`);
    // The same text again, such as one for watches.
    if (isOtherForm && !isAttached && !isNamed && type.startsWith('text/') && type !== 'text/calendar') return;
    // Some programs give a name to the text itself.
    const isText = type === 'text/html' ? !isNamed || body.length === 0 : type === 'text/plain' && !isNamed;
    if (isText && !isAttached) {
      body.push(await readText(part));
      return;
    }
    const ids = [header('content-id').replace(/[<>]/g, ''), header('content-location')].filter(Boolean);
    const file: EmailFile = { ...(await readFile(part)), ids, isAttached };
    files.push(file);
    // Telephones put photographs between the texts in this way.
    if (!isAttached && !isRelated && pictureType(file.bytes, type)) body.push({ picture: file });
  }

  await read(message);
  return { body, files };
}

/** Of the forms in which a text is there, the last is the richest. */
function bestForm(forms: readonly MimePart[]) {
  const holds = (part: MimePart, type: string): boolean =>
    part.type === type || part.parts.some(inner => holds(inner, type));
  return (
    forms.findLast(form => holds(form, 'text/html')) ??
    forms.findLast(form => holds(form, 'text/plain')) ??
    forms.at(-1)
  );
}
