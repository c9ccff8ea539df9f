import { type EnvelopeTemplate, templateLook } from '../../../core/envelopes/template';
import { t } from '../../i18n';
import { renderPdfPage } from '../../pdf/pictures/renderPdfPage';

/** What a cover shows of its template. */
export type CoverLook = Pick<EnvelopeTemplate, 'color' | 'fields' | 'background' | 'textTop'>;

/** The cover that a template gives, with a sample for its texts. `width` is in pixels. */
export async function coverPicture(template: CoverLook, width: number, signal: AbortSignal): Promise<Blob> {
  const { buildEnvelope } = await import('../../../core/envelopes/buildEnvelope');
  const sample = {
    title: t('Objet de l’envoi'),
    sender: t('Expéditeur'),
    message: '',
    files: [{ name: t('Pièce.pdf'), bytes: new Uint8Array(2048) }],
    fields: template.fields.map(label => ({ label, value: '…' })),
  };
  const envelope = await buildEnvelope(sample, null, { kind: 'envelope', look: templateLook(template) });
  return (await renderPdfPage(envelope, 1, width, signal, true)).image;
}

const keys = new WeakMap<CoverLook, string>();

/** The same for templates whose covers look the same. */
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
