import { type EnvelopeTemplate, templateLook } from '../../../core/envelopes/template';
import { t } from '../../i18n';
import { inCreationWorker } from '../../pdf/creation/inCreationWorker';
import { renderPdfPage } from '../../pdf/pictures/renderPdfPage';

/** What a cover shows of its template. */
export type CoverLook = Pick<EnvelopeTemplate, 'color' | 'fields' | 'background' | 'textTop'>;

/** The cover that a template gives, with a sample for its texts. `width` is in pixels. */
export async function coverPicture(template: CoverLook, width: number, signal: AbortSignal): Promise<Blob> {
  const name = t('Pièce.pdf');
  const piece = new Uint8Array(2048);
  const sample = {
    title: t('Objet de l’envoi'),
    sender: t('Expéditeur'),
    message: '',
    files: [{ name, bytes: piece }],
    fields: template.fields.map(label => ({ label, value: '…' })),
  };
  const options = { kind: 'envelope', look: templateLook(template) } as const;
  // It may take a second to read a background.
  const envelope = template.background
    ? await inCreationWorker(signal, 'buildEnvelope', [piece], { ...sample, files: [{ name }] }, null, options)
    : await (await import('../../../core/envelopes/buildEnvelope')).buildEnvelope(sample, null, options);
  return (await renderPdfPage(envelope, 1, width, signal, true)).image;
}

const keys = new WeakMap<CoverLook, string>();

/** A text that is the same for templates whose covers look the same. */
export function coverKey(template: CoverLook): string {
  const { color, fields, textTop, background } = template;
  const key = keys.get(template) ?? JSON.stringify([color, fields, textTop, background && sumOf(background.data)]);
  keys.set(template, key);
  return key;
}

/** Stands for a background that has millions of letters. */
function sumOf(text: string) {
  let sum = 0;
  for (let at = 0; at < text.length; at++) sum = (Math.imul(sum, 31) + text.charCodeAt(at)) | 0;
  return `${text.length} ${sum}`;
}
