const DATE = /^(?:D:)?(\d{4})(\d\d)?(\d\d)?(\d\d)?(\d\d)?(\d\d)?/;

/**
 * The day and the time as they are written, whatever their zone: a search for a day means the one that the document
 * tells. Undefined for what is no PDF date.
 */
export function pdfDate(value: unknown): Date | undefined {
  const [, ...fields] = (typeof value === 'string' && DATE.exec(value.trim())) || [];
  const [year, month = 1, day = 1, hour = 0, minute = 0, second = 0] = fields.map(field =>
    field === undefined ? undefined : Number(field),
  );
  if (year === undefined) return undefined;
  const date = new Date(2000, month - 1, day, hour, minute, second);
  // The constructor takes the years below 100 for those of the last century.
  date.setFullYear(year + date.getFullYear() - 2000);
  return date;
}
