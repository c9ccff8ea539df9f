/** In German a day has a full stop: such lines begin with "1. März" or "3. 5. 2027". */
export const GERMAN_DATE =
  /^\s*\d{1,2}\.\s+(?:(?:jan|feb|mär|apr|mai|jun|jul|aug|sep|okt|nov|dez)\p{L}*\b|\d{1,2}\.\s*\d{2})/iu;
