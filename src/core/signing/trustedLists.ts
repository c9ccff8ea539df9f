/** What is known of the European Union's lists of authorities. */
export interface EutlStatus {
  /** ISO 8601; null before the first time. */
  updatedAt: string | null;
  /** The lists are read again every week. */
  auto: boolean;
  /** Of authorities. */
  count: number;
  /** Of national lists that were read. */
  countries: number;
  /** Whose list could not be read, or not be trusted. */
  failed: string[];
  /** The program has what it takes to check the lists. Nobody is believed without. */
  canCheck: boolean;
}

export type EutlUpdateResult = Pick<EutlStatus, 'count' | 'countries' | 'failed'>;
