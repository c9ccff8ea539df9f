const MONTHS =
  'jan(?:uar)?|jän(?:ner)?|feb(?:er|ruar)?|märz?|apr(?:il)?|mai|juni?|juli?|aug(?:ust)?|sep(?:t\\.|tember)?|okt(?:ober)?|nov(?:ember)?|dez(?:ember)?';

/**
 * In German a day has a full stop: such lines begin with "1. März" or "3. 5. 2027". In French, "2. Maintenance" and
 * "1. Sept chaises" are items.
 */
export const GERMAN_DATE = new RegExp(`^\\s*\\d{1,2}\\.\\s+(?:(?:${MONTHS})(?!\\p{L})|\\d{1,2}\\.\\s*\\d{2})`, 'iu');
