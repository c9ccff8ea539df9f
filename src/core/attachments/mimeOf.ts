const OFFICE = 'application/vnd.openxmlformats-officedocument';

const MIME_TYPES = new Map([
  ['txt', 'text/plain'],
  ['csv', 'text/csv'],
  ['xml', 'text/xml'],
  ['pdf', 'application/pdf'],
  ['png', 'image/png'],
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
  ['docx', `${OFFICE}.wordprocessingml.document`],
  ['xlsx', `${OFFICE}.spreadsheetml.sheet`],
  ['doc', 'application/msword'],
  ['xls', 'application/vnd.ms-excel'],
  ['odt', 'application/vnd.oasis.opendocument.text'],
  ['ods', 'application/vnd.oasis.opendocument.spreadsheet'],
  ['zip', 'application/zip'],
]);

/** By the extension of the file's name. */
export const mimeOf = (name: string) =>
  MIME_TYPES.get(name.slice(name.lastIndexOf('.') + 1).toLowerCase()) ?? 'application/octet-stream';
