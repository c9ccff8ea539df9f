import type { FieldKinds, FormValues } from '../formValue';
import { exportCsv } from './csv';
import { exportFdf } from './fdf';
import { exportXml } from './fieldsXml';
import type { FormDataFormat } from './formDataFormats';
import { exportHtml } from './htmlTable';
import { exportXfdf } from './xfdf';

/** The answers as a file without their form. `fileName` is that of the form. */
export function exportFormData(
  values: FormValues,
  format: FormDataFormat,
  fileName = '',
  kinds: FieldKinds = {},
): Uint8Array<ArrayBuffer> {
  if (format === 'fdf') return exportFdf(values, fileName, kinds);
  const texts = {
    xfdf: () => exportXfdf(values, fileName),
    xml: () => exportXml(values),
    txt: () => exportCsv(values, '\t'),
    csv: () => exportCsv(values),
    html: () => exportHtml(values, fileName),
    json: () => `${JSON.stringify({ ...(fileName && { document: fileName }), fields: values }, null, 2)}\n`,
  };
  return new TextEncoder().encode(texts[format]());
}
